/*
 * Loading this module hands the component classes to the framework's factory; it exports nothing,
 * so it is imported for that effect alone. DateTimePicker, for one, declares its xtype
 * 'datetimepickerfield' in its own file, but its class gets to the factory through the list here.
 */
import { registerKinds } from 'framework/ui/factory';
import { AppButton } from './AppButton';
import { BarcodeField } from './BarcodeField';
import { Chart } from './chart/Chart';
import { DateOnlyPickerField } from './DateOnlyPickerField';
import { FieldSelect } from './FieldSelect';
import { DateTimePicker } from './field/DateTimePicker';
import { GeoField } from './GeoField';
import { InputForm } from './InputForm';
import { NestedSelect } from './NestedSelect';
import { DateTime } from './picker/DateTime';
import { TapHoldButton } from './TapHoldButton';
import { TimeOnlyPickerField } from './TimeOnlyPickerField';
import { TovFrame } from './TovFrame';

/** The product's own kinds of components. */
registerKinds(FieldSelect, NestedSelect, TapHoldButton, TovFrame, AppButton, InputForm, Chart);
registerKinds(DateTime, DateTimePicker, DateOnlyPickerField, TimeOnlyPickerField, GeoField, BarcodeField);
