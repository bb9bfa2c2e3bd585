/*
 * Builds a page of date, time, position and barcode fields, some of them read-only or disabled,
 * and below them a navigation view with two views already open. Opening the page also has effects
 * beyond it: items sets device patterns and localized texts and starts the position and the device
 * before it returns any configuration. Loading the module does none of this.
 */
import 'Morlan/ux/kinds';
import 'resources/icons/icons.css';
import { setDevicePatterns } from 'Morlan/common/devicePatterns';
import { Localization } from 'Morlan/mobile/common/Localization';
import { DevicePosition } from 'Morlan/mobile/common/Map';
import type { Item } from 'framework/ui/factory';
import { NavigationView } from 'framework/ui/NavigationView';
import { device } from 'platform/Device';
import type { Section } from './section';

/** What servers send. */
const TEXTS: { [language: string]: Record<string, string> } = {
  'tr-TR': {
    Clear: 'Temizle',
    ButtonApply: 'Uygula',
    GpsGetInProgress: 'Konumunuz bulunuyor...',
    GpsUnavailable: 'Konum alınamıyor',
    GpsNotAccurate: 'Konum kesin değil. Yine de kullanmak istiyor musunuz?',
    CannotReadBarcode:
      'Barkod okunamadı. Lütfen yeniden deneyin. Bu cihazın ayarlarında kameraya izin vermeniz gerekebilir.',
    NoCameraAvailable: 'Bu cihazda kamera bulunamadı.',
  },
  'en-US': {
    Clear: 'Clear',
    ButtonApply: 'Apply',
    GpsGetInProgress: 'Finding your position...',
    GpsUnavailable: 'No position available',
    GpsNotAccurate: 'The position is not accurate. Do you want to use it anyway?',
    CannotReadBarcode:
      'The barcode could not be read. Please try again. The camera may have to be allowed in the settings of this device.',
    NoCameraAvailable: 'No camera was found on this device.',
  },
};

/**
 * Months count from zero, so this is 31 March 2026, 14:05 in the local time zone.
 */
const MOMENT = new Date(2026, 2, 31, 14, 5);

function makeNavigation(): NavigationView {
  const navigation = new NavigationView({
    cls: 'gallery-box',
    height: 260,
    backButton: { iconCls: 'kep-icon-chevron-left', label: 'Back' },
  });
  // Each view's button opens the level after its own: the one in 'Pole 2' pushes 'Pole 3', and so
  // on without an end.
  const open = (level: number) => {
    const view = navigation.push(
      { xtype: 'container', padding: 16, items: [{ xtype: 'button', text: 'Open the next' }] },
      `Pole ${level}`,
    );
    // The search starts at the view just pushed. Started at the navigation view, it could find a
    // button of another level. The view is made with exactly one button, so the result isn't null.
    view.down('button')!.on('tap', () => open(level + 1));
  };
  open(1);
  // With a second view on top of the first, there is a view to go back to from the start.
  open(2);
  return navigation;
}

export const inputs: Section = {
  name: 'inputs',
  title: 'Inputs',
  items: () => {
    setDevicePatterns();
    // Only the full language tag matches: 'tr-TR' finds its texts, while 'tr' or 'de-DE' gets the
    // English ones. A new language needs an entry with the same keys, as the fallback replaces a
    // whole set and doesn't fill in single texts.
    Localization.setLocalizedStrings(TEXTS[device.language] ?? TEXTS['en-US']);
    DevicePosition.start();
    device.start();
    // These fields repeat kinds from the first field set, but in states that don't take input.
    const states: Item[] = [
      { xtype: 'datetimepickerfield', label: 'Read-only', value: MOMENT, readOnly: true },
      { xtype: 'dateonlypickerfield', label: 'Disabled', value: MOMENT, disabled: true },
      { xtype: 'geofield', label: 'Disabled', value: '45.5,-73.25,12,', disabled: true },
      { xtype: 'barcode', label: 'Disabled', value: 'E-20417', disabled: true },
    ];
    return [
      {
        xtype: 'formpanel',
        cls: 'gallery-columns',
        items: [
          {
            xtype: 'fieldset',
            title: 'Inspection',
            items: [
              { xtype: 'datetimepickerfield', label: 'Finished at', value: MOMENT, required: true },
              { xtype: 'dateonlypickerfield', label: 'Next inspection', placeholder: 'Not planned' },
              { xtype: 'timeonlypickerfield', label: 'Power off from', value: MOMENT },
              { xtype: 'geofield', label: 'Position of the pole', value: '45.501689,-73.567256,12,' },
              { xtype: 'barcode', label: 'Transformer', value: 'E-20417' },
            ],
          },
          { xtype: 'fieldset', title: 'States', items: states },
        ],
      },
      makeNavigation(),
    ];
  },
};
