import { useTranslation } from 'react-i18next';
import { StatusTag } from '../../shell/ui/list/StatusTag';

const TONES: Record<string, string> = {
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
const KNOWN = new Set([
  ...Object.keys(TONES),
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
  const { t } = useTranslation('pages/wpgsLite');
  return <StatusTag type={TONES[status] ?? status}>{KNOWN.has(status) ? t(`status.${status}`) : status}</StatusTag>;
}
