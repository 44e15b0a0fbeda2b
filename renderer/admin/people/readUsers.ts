import { getUserList } from '../../services/organisation';

const EVERYBODY = 100_000;

/** The users of the organisation, or those with a role, all at once. */
export const readUsers = async (filter: { role?: string } = {}) =>
  (await getUserList({ p: 1, count: EVERYBODY, ...filter })).results;
