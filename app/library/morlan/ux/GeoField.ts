import { Globals } from 'Morlan/mobile/common/Globals';
import { text } from 'Morlan/mobile/common/Localization';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import { showMessage } from 'framework/ui/MessageBox';
import type { TextFieldConfig } from 'framework/ui/TextField';
import type { Fix } from 'platform/Location';
import { CapturedField } from './CapturedField';
import './GeoField.css';

declare module 'framework/ui/factory' {
  interface ItemTypes {
    geofield: typeof GeoField;
  }
}

/** Every digit of a number, and no exponent. */
const DIGITS = new Intl.NumberFormat('en', { useGrouping: false, maximumFractionDigits: 20 });

/** Latitude, longitude and altitude, each followed by a comma: "45.5,-73.25,12,". */
function formatGPSValue({ latitude, longitude, altitude }: Fix): string {
  return [latitude, longitude, altitude].map((part) => `${part === null ? '' : DIGITS.format(part)},`).join('');
}

/** Where the device is. Nobody can type it; what the field shows while it is empty says how far the device has come. */
export class GeoField extends CapturedField {
  static override readonly xtype: string = 'geofield';

  readonly #hint: string;

  constructor(config: TextFieldConfig = {}) {
    super(config, 'm-geo-icon', text('TakePosition'));
    this.#hint = this.placeholder;
    this.input.readOnly = true;
    this.addCls('m-geo-field-readonly');
  }

  /** The device is being asked, or the user whether to take what it has found. */
  get isLocating(): boolean {
    return this.isWaiting;
  }

  protected override async capture(): Promise<void> {
    if (this.isWaiting) return;
    this.value = '';
    const isWaiting = this.wait();
    this.placeholder = text('GpsGetInProgress');
    const fix = await DevicePosition.getGeoLocation();
    if (!isWaiting()) return;
    if (!fix) {
      this.setSilently('');
      this.placeholder = text('GpsUnavailable');
      return;
    }
    this.placeholder = this.#hint;
    const isAccurate = !(fix.accuracy > Globals.Internal.GPS_ACCURACY_THRESHOLD);
    const isTaken = isAccurate || (await this.#gpsNotAccurateMsgPopup());
    if (isWaiting()) this.value = isTaken ? formatGPSValue(fix) : '';
  }

  async #gpsNotAccurateMsgPopup(): Promise<boolean> {
    const answer = await showMessage({
      title: text('WarningHeader'),
      text: text('GpsNotAccurate'),
      buttons: ['cancel', 'ok'],
      buttonTexts: { cancel: text('Cancel'), ok: text('ButtonApply') },
    });
    return answer === 'ok';
  }

  override setSilently(value: unknown): void {
    super.setSilently(value);
    this.placeholder = this.#hint;
  }

  /** Nothing of it is typed, so it has come to rest at once. */
  protected override changed(): void {
    this.rested();
  }

  /** Being read-only keeps the keyboard away and says nothing of whether the position may be taken. */
  protected override applyReadOnly(): void {}
}
