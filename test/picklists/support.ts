import { FileUtil } from 'Morlan/common/FileUtil';
import { strToU8, type Zippable, zipSync } from 'fflate';

const leaf = (Code: string, more: object = {}) => ({ Code, leaf: true, ...more });

/** Two entries have the code X; the upper one stands behind the other. */
export const PARTS = [
  {
    Code: 'A',
    Description: 'Line',
    FilterKey: 'K',
    children: [{ Code: 'B', children: [leaf('X', { Aux1: 'deep' })] }],
  },
  leaf('X', { Aux1: 'upper' }),
  leaf('C', { Description: 'Clamp', Value: 'inch', FilterKey: 7 }),
  { Code: 'D', Description: 'Nothing below' },
];

/** Puts a package of these texts on the device, as a download does. */
export async function putPackage(texts: Record<string, string>): Promise<string> {
  const files: Zippable = Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, strToU8(text)]));
  await FileUtil.writeFileContentAsText(zipSync(files) as BufferSource, 'package');
  return 'package';
}
