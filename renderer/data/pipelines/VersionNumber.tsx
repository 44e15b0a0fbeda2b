import type { Id } from '../../contracts/widget';
import { getPipelineVersions } from '../../services/pipeline';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';

interface VersionNumberProps {
  pipeline: Id | undefined;
  version: Id;
}

/** A version by the number that people know; runs and sources only hold its id. */
export function VersionNumber({ pipeline, version }: VersionNumberProps) {
  const { value, loading } = useLoaded(pipeline, getPipelineVersions);
  const found = value?.find(({ id }) => String(id) === String(version));
  return found?.number ?? (loading ? '' : version);
}
