import { useEffect, useEffectEvent, useState } from 'react';
import { hashOf } from '../../../kernel/hash';
import { feedback } from '../../core/feedback';
import { dropLeftWork, leaveOnExpiry, readLeftWork } from '../../core/leftWork';
import { i18n } from '../../core/translations';

interface Left<Work> {
  work: Work;
  /** What the server had when the work began, in few letters. */
  from: string;
  /** The same whole, as JSON, unless it is so large that the work might find no room beside it. */
  before?: string;
}

const LARGEST_LETTERS = 500_000;

const marked = (saved: unknown): string => hashOf(JSON.stringify(saved) ?? '');

/**
 * For editors of large records: what was not saved when the login ended is there again when the same person opens the
 * record the next time.
 *
 *   const known = useRef(record.setting);               // what the server has, as this editor knows it
 *   const left = useLeftDesign(`dashboard ${id}`, known.current, () => isChanged && { work: design, from: known.current });
 *
 * `read` also runs each minute, while its author goes on: only with `isEnd` it may finish what is being typed.
 *
 * `isOutdated`: somebody has saved the record since. Then the first save has to ask, as it does when a colleague was quicker,
 * unless the editor joins both works: `before` is what the server had when the own one began, where that is still known.
 */
export function useLeftDesign<Work>(
  place: string,
  saved: unknown,
  read: (isEnd: boolean) => { work: Work; from: unknown } | false | undefined,
): { work: Work; isOutdated: boolean; before?: unknown } | undefined {
  const [left] = useState(() => {
    const found = readLeftWork(place) as Left<Work> | undefined;
    if (!found) return undefined;
    const isOutdated = found.from !== marked(saved);
    return { work: found.work, isOutdated, ...(isOutdated && found.before && { before: JSON.parse(found.before) }) };
  });
  const now = useEffectEvent((isEnd: boolean): Left<Work> | undefined => {
    const design = read(isEnd);
    if (!design) return undefined;
    const before = JSON.stringify(design.from) ?? '';
    return { work: design.work, from: hashOf(before), ...(before.length <= LARGEST_LETTERS && { before }) };
  });
  useEffect(() => {
    dropLeftWork(place);
    return leaveOnExpiry(place, (isEnd) => now(isEnd));
  }, [place]);
  useEffect(() => {
    if (left) feedback?.message.info({ content: i18n.t('common:unsaved.left'), duration: 8 });
  }, [left]);
  return left;
}
