import { chromium } from 'playwright';
import { findChromium } from './setup.js';

/** What crews carry. */
export const DEVICES = {
  phone: { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true },
  tablet: { viewport: { width: 1180, height: 820 }, isMobile: true, hasTouch: true },
};

export function launchChromium() {
  return chromium.launch({ executablePath: findChromium() });
}
