/** What a crew member's client is told at the sign-in. */
const settings = { UserRole: 'CREW', TimesheetOption: 3, SLR: true, AutoEnroute: false, AutoOnsite: false };

/** The crew members of Tarnbridge Electric, the utility of an invented town. */
export const crew = [
  { logonID: 'crew1', password: 'crew1', passwordExpired: false, name: 'Maya Lindqvist', settings },
  { logonID: 'crew2', password: 'crew2', passwordExpired: false, name: 'Tom Okafor', settings },
  { logonID: 'crew3', password: 'crew3', passwordExpired: true, name: 'Ines Carvalho', settings },
];
