import type { Query } from '../../../shell/core/service';

/** What a server reads as "any" when it is left out. */
export const withoutEmpty = (query: Query): Query =>
  Object.fromEntries(
    Object.entries(query).filter(([, value]) => value !== undefined && value !== null && value !== ''),
  );
