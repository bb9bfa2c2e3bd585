import { localValues } from 'Morlan/mobile/common/localValues';

const QUICK_NOTES = 'UserPreference.QuickNotes';

/** What the crew member chooses on the device itself: whether an issue asks for short notes first. */
export const UserPreference = {
  start(): void {
    if (localValues.get(QUICK_NOTES) === null) UserPreference.setToDefault();
  },

  getIsQuickNotesEnabled(): boolean {
    return (localValues.get(QUICK_NOTES) ?? 'true') === 'true';
  },

  saveQuickNotesOption(enable: boolean): void {
    localValues.set(QUICK_NOTES, enable ? 'true' : 'false');
  },

  setToDefault(): void {
    UserPreference.saveQuickNotesOption(true);
  },
};
