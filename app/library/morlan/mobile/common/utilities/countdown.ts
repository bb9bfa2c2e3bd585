import './countdown.css';

/** CSS values. */
export interface CountdownOptions {
  /** The part of the disc that stands for the time left. */
  spinnerColor?: string;
  /** The part that stands for the time gone. */
  elementBackColor?: string;
  spinnerTop?: string;
  spinnerLeft?: string;
  spinnerWidth?: string;
  spinnerHeight?: string;
  /** What the disc takes the place of, such as the icon of a button. */
  UIElement?: HTMLElement;
}
