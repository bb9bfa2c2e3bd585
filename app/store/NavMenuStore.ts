/*
 * Holds a menu's rows as a tree; each instance is made without a storeId.
 */
import { type NavMenuData, NavMenuModel } from 'Mobile/model/NavMenuModel';
import { TreeStore } from 'framework/data/TreeStore';

/** The rows of one menu. */
export class NavMenuStore extends TreeStore<NavMenuData> {
  constructor() {
    super({ type: NavMenuModel });
  }
}
