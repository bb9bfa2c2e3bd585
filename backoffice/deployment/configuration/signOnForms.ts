/*
 * Defines the two forms around a working day as configuration elements. Their item names are those
 * of `LogOnModel` and `LogOffModel` in `recordLayouts.ts`, so a field has to be added or renamed
 * in both places.
 */
import type { ConfigElement } from './element.ts';
import { choice, columns, fieldset, notes, number, toggle } from './fields.ts';

/**
 * Names the list twice in the sign-in form: once among its picklists, once for the choice that
 * shows it.
 */
const VEHICLES = 'PICKLIST_VEHICLE';

/** What crew members say about their vehicle when they sign in and out. */
export const signOnForms: ConfigElement[] = [
  {
    obj: 'LogOn',
    op: { title: 'Start of your day', picklist: [VEHICLES] },
    value: {
      formPanel: columns(
        [choice('LogOnVehicle', 'Vehicle', VEHICLES), number('LogOnOdometer', 'Odometer (km)', { min: 0 })],
        [
          toggle('LogOnFirstAidKit', 'First aid kit complete'),
          toggle('LogOnVoltageDetector', 'Voltage detector tested'),
        ],
      ),
    },
  },
  {
    obj: 'LogOff',
    op: { title: 'End of your day' },
    value: {
      formPanel: [
        fieldset(
          number('LogOffOdometer', 'Odometer (km)', { min: 0 }),
          notes('LogOffDefects', 'Defects of the vehicle'),
        ),
      ],
    },
  },
];
