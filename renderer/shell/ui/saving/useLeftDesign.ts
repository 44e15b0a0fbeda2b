import { useEffect, useEffectEvent, useState } from 'react';
import { hashOf } from '../../../kernel/hash';
import { feedback } from '../../core/feedback';
import { dropLeftWork, leaveOnExpiry, readLeftWork } from '../../core/leftWork';
import { i18n } from '../../core/translations';

interface Left<Work> {
  work: Work;
  /** What the server had when the work began, in few letters. */
  from: string;
}

const marked = (saved: unknown): string => hashOf(JSON.stringify(saved) ?? '');

/**
 * For editors of large records: what was not saved when the login ended is there again when the same person opens the
 * record the next time.
 *
 *   const known = useRef(record.setting);               // what the server has, as this editor knows it
 *   const left = useLeftDesign(`dashboard ${id}`, known.current, () => isChanged && { work: design, from: known.current });
 *
 * `isOutdated`: somebody has saved the record since. Then the first save has to ask, as it does when a colleague was quicker.
 */
export function useLeftDesign<Work>(
  place: string,
  saved: unknown,
  read: () => { work: Work; from: unknown } | false | undefined,
): { work: Work; isOutdated: boolean } | undefined {
  const [left] = useState(() => {
    const found = readLeftWork(place) as Left<Work> | undefined;
    return found && { work: found.work, isOutdated: found.from !== marked(saved) };
  });
  const now = useEffectEvent((): Left<Work> | undefined => {
    const design = read();
    return design ? { work: design.work, from: marked(design.from) } : undefined;
  });
  useEffect(() => {
    dropLeftWork(place);
    return leaveOnExpiry(place, () => now());
  }, [place]);
  useEffect(() => {
    if (left) feedback?.message.info({ content: i18n.t('common:unsaved.left'), duration: 8 });
  }, [left]);
  return left;
}
