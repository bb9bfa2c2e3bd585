/** The crew members of Tarnbridge Electric, the utility of an invented town. */
export const crew = [
  { logonID: 'crew1', password: 'crew1', sessionKey: 'session-crew1', name: 'Maya Lindqvist' },
  { logonID: 'crew2', password: 'crew2', sessionKey: 'session-crew2', name: 'Tom Okafor' },
];
