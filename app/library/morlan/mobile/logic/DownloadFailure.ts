/** Ends a sign-in with what the crew is told about it. */
export class DownloadFailure extends Error {}
