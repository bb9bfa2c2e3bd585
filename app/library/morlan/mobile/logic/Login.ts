/** The sign-in of the crew member. */
export const Login = {
  /** Did this sign-in go on with the last session? */
  isReconnected(): boolean {
    return false;
  },
};
