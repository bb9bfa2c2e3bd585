import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin, Rolldown } from 'vite';
import { ROOT } from './setup.js';

const PACKAGE_FOLDER = /^.*\/node_modules\/((?:@[^/]+\/)?[^/]+)/;
const LICENCE_FILE = /licen[cs]e|copying|notice/i;

/** Licence texts that packages should have brought along, each named after its package. */
const ADDED_TEXTS = join(ROOT, 'resources', 'licences');

const { version } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'));
const INTRODUCTION = `Oxvale Trekwell ${version} contains the work of many others. These are their notices and licences.`;

/** Takes back the line breaks of a text that was wrapped for a wide screen: those behind long lines. */
const unwrap = (text: string) => text.replaceAll('\r', '').replace(/(?<=[^\n]{60})\n[ \t]*(?=\S)/g, ' ');

function licenceOf(folder: string, name: string): string {
  const files = readdirSync(folder).filter((file) => LICENCE_FILE.test(file));
  const texts = [...files.map((file) => join(folder, file)), join(ADDED_TEXTS, `${name}.txt`)].filter(existsSync);
  if (!texts.length) throw new Error(`${name} brings no licence text: put it into resources/licences/${name}.txt`);
  return texts.map((file) => unwrap(readFileSync(file, 'utf8')).trim()).join('\n\n');
}

const modulesOf = (bundle: Rolldown.OutputBundle) =>
  Object.values(bundle).flatMap((part) => (part.type === 'chunk' ? part.moduleIds : []));

/** Writes the list of all packages that went into the client, with their licences. The client shows it (`Credits`). */
export function credits(): Plugin {
  /** The bundle doesn't tell what style sheets take from packages, nor what workers are made of. */
  const others = new Set<string>();
  const workers: Plugin = {
    name: 'credits of workers',
    generateBundle(_, bundle) {
      for (const file of modulesOf(bundle)) others.add(file);
    },
  };
  return {
    name: 'credits',
    apply: 'build',
    config: () => ({ worker: { plugins: () => [workers] } }),
    transform: {
      order: 'pre',
      filter: { id: /\.css$/ },
      async handler(styles, sheet) {
        for (const [, url] of styles.matchAll(/url\("([^"]+)"\)/g)) {
          const file = await this.resolve(url!, sheet);
          if (file) others.add(file.id);
        }
      },
    },
    generateBundle(_, bundle) {
      const folders = new Map<string, string>();
      for (const file of [...modulesOf(bundle), ...others]) {
        const [folder, name] = PACKAGE_FOLDER.exec(file) ?? [];
        if (folder) folders.set(name!, folder);
      }
      const names = [...folders.keys()].sort();
      const components = names.map((name) => ({ name, licence: licenceOf(folders.get(name)!, name) }));
      const source = JSON.stringify({ introduction: INTRODUCTION, components });
      this.emitFile({ type: 'asset', fileName: 'data/credits.json', source });
    },
  };
}
