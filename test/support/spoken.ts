/*
 * Asks the browser over its debugging protocol for an element's accessible name.
 */
import type {} from '@vitest/browser-playwright';
import { cdp } from 'vitest/browser';

const ASKED = 'data-asked';
/**
 * An element can't be sent over the protocol, so it is marked with an attribute and looked up
 * again inside the frames of the outer page.
 */
const FIND = `[...document.querySelectorAll('iframe')]
  .map(({ contentDocument }) => contentDocument?.querySelector('[${ASKED}]')).find(Boolean)`;

/** What the browser tells a screen reader that an element is called. */
export async function nameOf(element: Element): Promise<string> {
  element.setAttribute(ASKED, '');
  const { result } = await cdp().send('Runtime.evaluate', { expression: FIND });
  element.removeAttribute(ASKED);
  const { nodes } = await cdp().send('Accessibility.getPartialAXTree', {
    objectId: result.objectId!,
    fetchRelatives: false,
  });
  // Runs of blanks and zero-width spaces become one space.
  return String(nodes[0]?.name?.value ?? '')
    .replaceAll(/[\s\u200b]+/g, ' ')
    .trim();
}
