/*
 * Loads name, fields and parameters for the sources that a page's components use and for those in
 * `others`, and keeps them in a map that grows as answers come in.
 */
import { useEffect, useState } from 'react';
import type { Json } from '../../../contracts/widget';
import { getColmunById } from '../../../services/datasheet';
import type { HtmlBiReportDocument } from '../types';
import { type FieldOption, getSheetFields } from './sheetFields';

export type SourceSchemas = ReadonlyMap<
  string,
  { name: string; fields: readonly FieldOption[]; params: readonly string[] }
>;

/** What the sources of a page offer. One that can't be read offers nothing, and its chosen fields stay. */
export function useSources(document: HtmlBiReportDocument, others: readonly string[] = []): SourceSchemas {
  const [known, setKnown] = useState<SourceSchemas>(new Map());
  const used = Object.values(document.components).map(({ query }) => String(query.source));
  // A joined string compares by value, so the effect runs again only when the list of missing
  // sources changes, not on each render.
  const missing = [...new Set([...used, ...others])].filter((source) => source && !known.has(source)).join();
  useEffect(() => {
    let isCurrent = true;
    for (const source of missing.split(',').filter(Boolean)) {
      const settle = (sheet?: Awaited<ReturnType<typeof getColmunById>>) => {
        const fields = sheet ? getSheetFields(sheet as unknown as Json) : [];
        const params = (sheet?.params ?? []).map(({ name }) => name);
        if (isCurrent)
          setKnown((before) => new Map([...before, [source, { name: sheet?.name ?? '', fields, params }]]));
      };
      // A failed request settles too, with an empty name and no fields; the source then counts as
      // known and isn't asked for again.
      getColmunById(source, { skipErrorMessage: true }).then(settle, () => settle());
    }
    return () => {
      isCurrent = false;
    };
  }, [missing]);
  return known;
}
