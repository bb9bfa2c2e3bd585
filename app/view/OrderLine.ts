import { getTemplateForTask } from 'Morlan/ux/configured/templates';
import { Component, type ComponentConfig } from 'framework/ui/Component';
import './OrderLine.css';

/** Says which order a screen or panel is about: its record. Without one it shows nothing. */
export class OrderLine extends Component {
  constructor(config: ComponentConfig = {}) {
    super({ cls: 'm-order-line', template: getTemplateForTask, ...config });
  }
}
