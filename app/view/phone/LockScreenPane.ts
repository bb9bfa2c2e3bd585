/*
 * Hands the shared lock screen a sign-in card filled with the items from `lockItems()`.
 */
import { LockScreen, lockItems } from 'Mobile/view/LockScreen';
import { SignInCard } from './SignInCard';

export class LockScreenPane extends LockScreen {
  constructor() {
    super(new SignInCard({ items: lockItems() }));
  }
}
