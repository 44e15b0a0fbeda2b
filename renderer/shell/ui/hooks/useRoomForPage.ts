import { useEffect } from 'react';
import { makeRoom } from '../../core/clientLayout';
import { useIsNarrow } from './useIsNarrow';

const WIDTH = 1200;

/** A page that is wide, or a report, gets the room of the sidebar in a narrow window for as long as it shows. */
export function useRoomForPage(isNeeded = true): void {
  const isNarrow = useIsNarrow(WIDTH);
  useEffect(() => (isNeeded && isNarrow ? makeRoom() : undefined), [isNeeded, isNarrow]);
}
