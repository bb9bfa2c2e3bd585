import { Button } from './Button';
import { Component } from './Component';
import { Container } from './Container';
import { registerKinds, setStandIn } from './factory';
import { Label } from './Label';
import { html } from './markup';

/** Every kind of component that is there from the start. Heavy ones register themselves when they load. */
registerKinds(Component, Container, Label, Button);

setStandIn(({ name, ...item }) =>
  name ? new Label({ ...item, template: (data) => html`${data[name]}` }) : new Container(item),
);
