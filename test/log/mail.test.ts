/*
 * Checks the mail that takes the log to support: its address, its subject and the facts about
 * user, server and versions in its body. Email.sendLog works by clicking links, one for the
 * download of the log and one for the mail. Those clicks are caught and collected in followed, so
 * nothing is downloaded and no mail application opens.
 */
import { ConfigStore } from 'Mobile/store/ConfigStore';
import { CurrentUserStore } from 'Mobile/store/CurrentUserStore';
import { Email } from 'Morlan/mobile/common/Email';
import { LogFile } from 'Morlan/mobile/common/LogFile';
import { setHostUrl } from 'Morlan/mobile/common/utilities/address';
import { Version } from 'Morlan/mobile/common/Version';
import { device } from 'platform/Device';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { lines } from '../support/setup';

/** What was handed to the downloads and to the mail application. */
const followed: HTMLAnchorElement[] = [];

beforeEach(() => {
  followed.length = 0;
  // A plain function is needed here, as an arrow function would not receive the clicked link as
  // this.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    followed.push(this);
  });
});
afterEach(() => vi.restoreAllMocks());

/**
 * The facts are the lines of the body that begin with "- ". Parsing the address also undoes its
 * percent encoding.
 */
const factsOf = (mail: HTMLAnchorElement) =>
  new URL(mail.href).searchParams
    .get('body')!
    .split('\r\n')
    .filter((line) => line.startsWith('- '));

test('before anybody has signed in, the mail tells what is known', async () => {
  await Email.sendLog();
  const mail = new URL(followed.at(-1)!.href);
  // The path of a mail link is its recipient. It is empty here because no address is configured,
  // and the mail is still offered.
  expect([mail.pathname, mail.searchParams.get('subject')]).toEqual(['', 'Oxvale Trekwell Logging']);
  expect(lines[0]!.message).toBe('No support email configured.');
  // Unknown versions and the user are listed as null, while the lines about the server are left
  // out altogether. The filter would show them if they were there.
  expect(factsOf(followed.at(-1)!).filter((line) => /null|SERVER/.test(line))).toEqual([
    '- DRAFTON.VERSION : null',
    '- PICKLIST.VERSION : null',
    '- ZV.TECHID : null',
  ]);
});

test('the mail to support comes with the log and names the user, the server and the versions', async () => {
  Object.assign(Version.appInfo, { version: '21.0.7.0.0', gitCommitId: '0123abcde' });
  await new LogFile().append('what happened\n');
  new ConfigStore().add({ obj: 'ConfigVersion', op: null, value: '7' });
  new CurrentUserStore().add({ LogonID: 'crew1' });
  setHostUrl('server', '443', 'https');
  localStorage.setItem('PicklistVersion', '12');
  localStorage.setItem('supportemail', 'help@desk.example');
  await Email.sendLog();
  // The log comes first and the mail second, so the file already has a name when the body refers
  // to it.
  const [log, mail] = followed;
  // Fetches the link of the download to prove that it holds the log's content.
  expect(await (await fetch(log!.href)).text()).toBe('what happened\n');
  const { pathname, searchParams } = new URL(mail!.href);
  expect([pathname, searchParams.get('subject')]).toEqual(['help@desk.example', 'Oxvale Trekwell Logging - crew1']);
  expect(searchParams.get('body')).toContain(`on your device: ${log!.download}`);
  expect(factsOf(mail!)).toEqual([
    '- DEVICE.INFO : Available',
    '- DRAFTON.VERSION : 7',
    '- PICKLIST.VERSION : 12',
    '- ZV.VERSION : 21.0.7.0.0 (0123abcde)',
    '- ZV.TECHID : crew1',
    '- SERVER.HOST : server:443',
    '- SERVER.PROTOCOL : https',
    '- DEVICE.CONNECTION : unknown',
    '- DEVICE.PLATFORM : Windows',
    `- DEVICE.UUID : ${device.id}`,
    `- DEVICE.VERSION : ${device.version}`,
    `- DEVICE.MODEL : ${device.model}`,
  ]);
});
