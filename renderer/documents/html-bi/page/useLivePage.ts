import isEqual from 'lodash/isEqual';
import { useMemo, useState } from 'react';
import { readDocument } from '../readDocument';

/** The page in a report's setting. One that was read again and says the same is no other page: its reader's choices stay. */
export function useLivePage(setting: unknown) {
  const [known, setKnown] = useState(setting);
  if (known !== setting && !isEqual(known, setting)) setKnown(setting);
  return useMemo(() => readDocument(known), [known]);
}
