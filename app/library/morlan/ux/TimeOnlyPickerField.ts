import { DateTimePicker } from './field/DateTimePicker';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    timeonlypickerfield: typeof TimeOnlyPickerField;
  }
}

/** A time of day, on the day on which it was chosen. */
export class TimeOnlyPickerField extends DateTimePicker {
  static override readonly xtype: string = 'timeonlypickerfield';

  protected override readonly kind = 'time';
}
