import { Button } from './Button';
import { Carousel } from './Carousel';
import { CheckboxField } from './CheckboxField';
import { Component } from './Component';
import { Container } from './Container';
import { DisplayField } from './DisplayField';
import { FieldSet } from './FieldSet';
import { FormPanel } from './FormPanel';
import { registerKinds, setStandIn } from './factory';
import { Image } from './Image';
import { Label } from './Label';
import { List } from './List';
import { NavigationView } from './NavigationView';
import { NumberField } from './NumberField';
import { Panel } from './Panel';
import { PasswordField } from './PasswordField';
import { RecordView } from './RecordView';
import { SegmentedButton } from './SegmentedButton';
import { Spacer } from './Spacer';
import { TabPanel } from './TabPanel';
import { TextAreaField } from './TextAreaField';
import { TextField } from './TextField';
import { TitleBar } from './TitleBar';
import { ToggleField } from './ToggleField';
import { Toolbar } from './Toolbar';
import { Wheel } from './Wheel';

/** Every kind of component that is there from the start. Heavy ones register themselves when they load. */
registerKinds(Component, Container, Panel, Label, Button);
// Each class goes in under its static `xtype`; of two with the same one, the later replaces the
// earlier.
registerKinds(Toolbar, TitleBar, Spacer, SegmentedButton, TabPanel, Carousel, Image);
registerKinds(List, RecordView, NavigationView);
registerKinds(FormPanel, FieldSet, DisplayField);
registerKinds(TextField, PasswordField, TextAreaField, NumberField, ToggleField, CheckboxField, Wheel);

// An unknown kind with `name: 'city'` becomes a display field; without a name, or with an empty
// one, a container that can hold its `items`.
setStandIn((item) => (item.name ? new DisplayField(item) : new Container(item)));
