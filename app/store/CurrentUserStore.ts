/*
 * Answers who is signed in from the first record it holds, and gives undefined while it holds
 * none.
 */
import { type CurrentUserData, CurrentUserModel } from 'Mobile/model/CurrentUserModel';
import { Store } from 'framework/data/Store';

export class CurrentUserStore extends Store<CurrentUserData> {
  constructor() {
    super({ storeId: 'CurrentUserStore', type: CurrentUserModel });
  }

  /** The log-on id of the signed-in user. */
  getCurrentUserID(): string | undefined {
    return this.first?.data.LogonID;
  }
}
