const QUICK_NOTES = 'UserPreference.QuickNotes';

/** What the crew member chooses on the device itself: whether an issue asks for short notes first. */
export const UserPreference = {
  start(): void {
    if (localStorage.getItem(QUICK_NOTES) === null) UserPreference.setToDefault();
  },

  getIsQuickNotesEnabled(): boolean {
    return (localStorage.getItem(QUICK_NOTES) ?? 'true') === 'true';
  },

  saveQuickNotesOption(enable: boolean): void {
    localStorage.setItem(QUICK_NOTES, String(enable));
  },

  setToDefault(): void {
    UserPreference.saveQuickNotesOption(true);
  },
};
