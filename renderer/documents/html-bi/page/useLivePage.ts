import isEqual from 'lodash/isEqual';
import { useMemo, useState } from 'react';
import type { Id } from '../../../contracts/widget';
import type { HtmlBiReport } from '../../../services/htmlBi';
import { readDocument } from '../readDocument';

/**
 * The page that a report holds, and by what the server knows it: rows of what its author has made of it since would stand
 * below the headings of before. One that was read again and says the same is no other page: its reader's choices stay.
 */
export function useLivePage(id: Id, report: Partial<Pick<HtmlBiReport, 'setting' | 'content_hash'>> = {}) {
  const { setting, content_hash } = report;
  const [known, setKnown] = useState(setting);
  if (known !== setting && !isEqual(known, setting)) setKnown(setting);
  return {
    document: useMemo(() => readDocument(known), [known]),
    resource: useMemo(() => ({ type: 'report' as const, id, content_hash }), [id, content_hash]),
  };
}
