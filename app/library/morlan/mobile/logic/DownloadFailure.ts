/** Ends a sign-in with what the crew is told about it. */
export class DownloadFailure extends Error {
  /** The service was away: who has an open session on the device can go on without it. */
  readonly isOutage: boolean;

  constructor(message: string, isOutage = false) {
    super(message);
    this.isOutage = isOutage;
  }
}
