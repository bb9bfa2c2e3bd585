import { DateTimePicker } from './field/DateTimePicker';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    dateonlypickerfield: typeof DateOnlyPickerField;
  }
}

/** A date. Its time of day is that at which it was chosen. */
export class DateOnlyPickerField extends DateTimePicker {
  static override readonly xtype: string = 'dateonlypickerfield';

  protected override readonly kind = 'date';
}
