import { RecordType } from 'framework/data/RecordType';

/** One row of a menu, with the rows below it. */
export interface NavMenuData {
  text: string;
  iconCls: string;
  badgeCls: string;
  badgeText: string;
  /** It can't be chosen, but heads others or only says something. */
  group: boolean;
  items?: Partial<NavMenuData>[];
}

export const NavMenuModel = RecordType.define<NavMenuData>({
  name: 'Mobile.model.NavMenuModel',
  fields: [
    { name: 'text', type: 'string' },
    { name: 'iconCls', type: 'string' },
    { name: 'badgeCls', type: 'string' },
    { name: 'badgeText', type: 'string' },
    { name: 'group', type: 'boolean' },
  ],
});
