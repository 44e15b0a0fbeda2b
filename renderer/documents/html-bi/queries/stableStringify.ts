import { isRecord } from '../../../kernel/records';

/** JSON in which the order of members says nothing: equal records give equal texts. */
export const stableStringify = (value: unknown): string =>
  JSON.stringify(value, (_, part) =>
    isRecord(part) ? Object.fromEntries(Object.entries(part).sort(([one], [other]) => (one < other ? -1 : 1))) : part,
  );
