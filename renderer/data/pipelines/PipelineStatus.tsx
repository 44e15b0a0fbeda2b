/*
 * Turns a state into a coloured tag, with a translated word where there is one.
 */
import { useTranslation } from 'react-i18next';
import type { TextIn } from '../../locales/texts';
import { StatusTag } from '../../shell/ui/list/StatusTag';

type Status = TextIn<'pages/wpgsLite', 'status'>;

/**
 * A state without an entry is passed on as its own tone, which lets 'info' and 'error' name theirs
 * directly.
 */
const TONES: Partial<Record<Status, string>> = {
  published: 'success',
  succeeded: 'success',
  passed: 'success',
  active: 'success',
  enabled: 'success',
  running: 'info',
  queued: 'info',
  draft: 'warning',
  unknown: 'warning',
  failed: 'error',
};
/**
 * Guards the translation: a state outside this set is shown as it came.
 */
const KNOWN: ReadonlySet<string> = new Set<Status>([
  ...(Object.keys(TONES) as Status[]),
  'superseded',
  'cancelled',
  'pending',
  'paused',
  'info',
  'warning',
  'error',
]);

/** The state of a pipeline, or of what belongs to one. One that nobody knows stands for itself. */
export function PipelineStatus({ status = 'unknown' }: { status?: string }) {
  // So 'draft' gets the tone 'warning' and its translated text, while a missing state is treated
  // as 'unknown'.
  const { t } = useTranslation('pages/wpgsLite');
  return (
    <StatusTag type={TONES[status as Status] ?? status}>
      {KNOWN.has(status) ? t(`status.${status as Status}`) : status}
    </StatusTag>
  );
}
