/*
 * Sets the shared lock items in the tablet's `SignInFrame` for `LockScreen`.
 */
import { LockScreen, lockItems } from 'Mobile/view/LockScreen';
import { SignInFrame } from './SignInFrame';

export class LockScreenPane extends LockScreen {
  constructor() {
    super(new SignInFrame({ items: lockItems() }));
  }
}
