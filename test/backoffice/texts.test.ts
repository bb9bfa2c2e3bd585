/*
 * Searches the app's source as plain text for the text keys its screens use, and checks that each
 * is known to the server or the client.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { english } from '../../app/library/morlan/mobile/common/texts/english.ts';
import { texts } from '../../backoffice/deployment/configuration/texts.ts';

const APP = join(import.meta.dirname, '../../app');

test('clients have each text that their screens ask for, from the server or their own', () => {
  const files = readdirSync(APP, { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.ts'));
  const modules = files.map((name) => readFileSync(join(APP, name), 'utf8'));
  const screens = modules.filter((code) => code.includes("common/Localization'"));
  // Sees only keys written out as literals: `text('ButtonSend')` gives ButtonSend, `text(key)`
  // gives nothing.
  const keys = screens.flatMap((code) => code.match(/(?<=\b(?:text|filledText)\(')\w+/g) ?? []);
  const known = { ...english, ...(texts[0]!.value as object) };
  // Without this, a pattern that matched nothing would pass the next check.
  expect(keys).toContain('ButtonSend');
  expect(keys.filter((key) => !(key in known))).toEqual([]);
});
