/*
 * Generates a large form, its fields and its rules from two short lists, places and checks. All
 * three come from the same `checks`, so names, paths and limits agree.
 */
import type { Rule } from '../ruleScript.ts';
import { type ConfigElement, type FieldDefinition, UPDATE_DATA } from './element.ts';
import { carousel, fieldset, number } from './fields.ts';

const FORM = 'SubstationCheck';

/**
 * The order decides the numbering: a place put in front or between shifts the names of all fields
 * after it.
 */
const PLACES = ['Switchgear', 'Transformer', 'Cables', 'Protection', 'Batteries', 'Earthing', 'Building', 'Fence'];

/** What is measured or looked at in each place, with the value from which on it is unusual. */
const CHECKS = [
  ...Array.from({ length: 10 }, (_, index) => ({ label: `Temperature ${index + 1} (°C)`, limit: 60 })),
  ...Array.from({ length: 10 }, (_, index) => ({ label: `Resistance ${index + 1} (Ω)`, limit: 20 })),
  ...Array.from({ length: 5 }, (_, index) => ({ label: `Noise ${index + 1} (dB)`, limit: 70 })),
];

/**
 * Numbers run on across pages, while paths start again in each place. The first check of
 * `Transformer` is 1 * 25 + 0 + 1, so `S26` at `Transformer.Value1`; the last of `Fence` is
 * `S200`.
 */
const pages = PLACES.map((place, page) => ({
  place,
  checks: CHECKS.map((check, index) => ({
    ...check,
    name: `S${page * CHECKS.length + index + 1}`,
    path: `${place}.Value${index + 1}`,
  })),
}));

const checks = pages.flatMap((page) => page.checks);

export const substationCheckFields: FieldDefinition[] = checks.map(({ name, path }) => ({
  name,
  type: 'float',
  mapping: `${UPDATE_DATA}.${FORM}.${path}`,
}));

/**
 * Each script carries its limit as a number, 20 for `Value11`. The value is compared only once
 * there is one.
 */
export const substationCheckRules: Rule[] = checks.map(({ path, limit }) => ({
  path,
  type: 'Decimal',
  script: `if (!field.hasData()) error('Enter a value'); else if (field.value() > ${limit}) warning('Unusual value');`,
}));

/** The yearly round through a substation: 200 values to enter. */
export const substationCheck: ConfigElement[] = [
  {
    obj: FORM,
    op: { title: 'Substation check' },
    value: {
      formPanel: [
        carousel(
          ...pages.map((group) => [
            {
              ...fieldset(...group.checks.map(({ name, label }) => number(name, label, { precision: 1 }))),
              title: group.place,
            },
          ]),
        ),
      ],
    },
  },
];
