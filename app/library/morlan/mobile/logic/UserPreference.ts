import { localValues } from 'Morlan/mobile/common/localValues';

const QUICK_NOTES = 'UserPreference.QuickNotes';

/** What the crew member chooses on the device itself: whether an issue asks for short notes first. */
export const UserPreference = {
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
