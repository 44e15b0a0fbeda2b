import type { Running } from './useUploads';

/** How much of a file has gone; nothing until that is known. */
export function SentPart({ name, percent }: Pick<Running, 'name' | 'percent'>) {
  if (percent === undefined) return null;
  return (
    <small role="progressbar" aria-label={name} aria-valuemin={0} aria-valuemax={100} aria-valuenow={percent}>
      {percent}%
    </small>
  );
}
