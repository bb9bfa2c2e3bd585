import { USER_STATE, type UserState } from 'Mobile/model/UserSessionModel';
import { changeSession, getSession } from './login/session';

/** Whether the crew member can take work. Where the user state is kept, only this knows. */
export const CrewAvailability = {
  /** There is no state without a session. */
  getCrewState(): UserState | '' | undefined {
    return getSession()?.data.State;
  },

  /** Gives whether there is a session to note it in. */
  setCrewState(State: UserState): boolean {
    if (!getSession()) return false;
    changeSession({ State });
    return true;
  },

  isCrewUnavailable(): boolean {
    return CrewAvailability.getCrewState() === USER_STATE.UNAVAILABLE;
  },
};
