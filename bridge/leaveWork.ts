/** The event by which the host tells its pages that it ends: what is not saved there waits for the next start. */
export const LEAVE_WORK = 'movara:leaveWork';
