import { app } from 'Mobile/app';
import { USER_STATE, type UserState } from 'Mobile/model/UserSessionModel';
import { changeSession, getSession } from './login/session';

declare module 'framework/application/Application' {
  interface ApplicationEvents {
    /** What the crew member does was set, if only to the same as before. */
    UserStateChanged: [state: UserState];
  }
}

/** What the crew member is doing: free for work, on the way, on site, or unavailable. Where that is kept, only this knows. */
export const UserBusiness = {
  USER_STATE,

  /** Everybody has heard of it when the call returns. */
  changeUserState(state: UserState): void {
    UserBusiness.updateUserState(state);
    app.fire('UserStateChanged', state);
  },

  /** There is no state without a session. */
  getCurrentUserState(): UserState | '' | undefined {
    return getSession()?.data.State;
  },

  /** Tells nobody. */
  updateUserState(State: UserState): void {
    changeSession({ State });
  },
};
