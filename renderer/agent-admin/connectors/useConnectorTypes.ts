/*
 * Loads the available connector backends and turns them into a map by type, so that a name and
 * description can be looked up directly.
 */
import { useMemo } from 'react';
import { agentApi } from '../../services/agent';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';

export interface ConnectorType {
  name: string;
  description: string;
}

/** What is known of the kinds of connectors, by their key. */
export function useConnectorTypes(): ReadonlyMap<string, ConnectorType> {
  const { value } = useLoaded('types', () => agentApi.getAvailableConnectorBackends());
  // Empty until the backends are loaded; afterwards the same map is handed out until the loaded
  // value changes. A backend without a name is shown by its type.
  return useMemo(
    () =>
      new Map(
        (value ?? []).map(({ type, name, description }) => [
          String(type),
          { name: String(name || type), description: String(description ?? '') },
        ]),
      ),
    [value],
  );
}
