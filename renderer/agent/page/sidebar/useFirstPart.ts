import { useState } from 'react';

const STEP = 60;

/** As much of a long list as the user has scrolled to. It begins anew with another `subject`. */
export function useFirstPart<Item>(items: readonly Item[], subject = '') {
  const [reached, setReached] = useState({ subject, length: STEP });
  const length = reached.subject === subject ? reached.length : STEP;
  return {
    part: items.slice(0, length),
    hasMore: items.length > length,
    showMore: () => setReached({ subject, length: length + STEP }),
  };
}
