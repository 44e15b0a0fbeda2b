import { useState } from 'react';

const list = [
  { value: 'default', bgcolor: '#0070F3' },
  { value: 'orange', bgcolor: '#F97316' },
  { value: 'red', bgcolor: '#F43F5E' },
  { value: 'yellow', bgcolor: '#F59E0B' },
  { value: 'green', bgcolor: '#10B981' },
  { value: 'cyan', bgcolor: '#14B8A6' },
  { value: 'purple', bgcolor: '#7C5CFC' },
];

/** A choice among the skins, for a picker that applies it itself with `switchSkin`. */
export function lmzhuti({ defaultzt = 'default' }: { defaultzt?: string } = {}) {
  const [sState, selectzt] = useState(defaultzt);
  return { sState, selectzt, list };
}
