/*
 * Loads the connections of one kind, from the service of outside applications or that of the
 * databases. The kind is also the first argument of `useLoaded`, and its value and loading state
 * are handed on under other names.
 */
import type { ConnectionRef } from '../../contracts/pipelines';
import type { Id } from '../../contracts/widget';
import { getDatasource } from '../../services/datasource';
import { getAvailableExternalConnections } from '../../services/externalConnection';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';

/** What a pipeline can extract from: databases or outside applications. */
export function useConnections(kind: ConnectionRef['kind']) {
  const { value, loading } = useLoaded(
    kind,
    (): Promise<{ id: Id; name: string }[]> =>
      kind === 'external_connection' ? getAvailableExternalConnections() : getDatasource(),
  );
  return { connections: value, isLoading: loading };
}
