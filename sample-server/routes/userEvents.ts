/*
 * Keeps what is pending for each account and passes events on to that account's open streams.
 * `publish` first updates the maps and then sends the event, so a snapshot taken afterwards agrees
 * with what the streams were told. Both live in memory and are shared by the routes and the
 * returned object.
 */
import type { SampleServer } from '../server';
import type { EventStream } from '../streams';

export interface SampleUserEvent {
  type: string;
  conversation_id?: string;
  run_id?: string;
  status?: string;
  interaction_id?: string;
  approval_id?: string;
  invocation_id?: string;
  kind?: string;
  [field: string]: unknown;
}

export interface UserEvents {
  /** Tells all clients of one account, and keeps what their next snapshot must list. */
  publish(accountId: number, event: SampleUserEvent): void;
}

export const ACTIVE_RUN_STATUSES = ['queued', 'running', 'waiting'];

/** What waits for a user across all conversations: a snapshot, and a stream of what changes. */
export function userEventRoutes(server: SampleServer): UserEvents {
  const waiting = new Map<
    number,
    Record<'runs' | 'interactions' | 'local_invocations', Map<string, SampleUserEvent>>
  >();
  // From stream to account id, since one account can have several streams open.
  const streams = new Map<EventStream, number>();
  const of = (accountId: number) => {
    // The maps are stored on first use, so that what `publish` puts into them is there for the
    // next snapshot.
    const known = waiting.get(accountId) ?? { runs: new Map(), interactions: new Map(), local_invocations: new Map() };
    waiting.set(accountId, known);
    return known;
  };

  server.get('/api/agents/chat/user-events/snapshot/', ({ account }) => {
    const { runs, interactions, local_invocations } = of(account.id);
    return {
      generated_at: new Date().toISOString(),
      runs: [...runs.values()],
      interactions: [...interactions.values()],
      local_invocations: [...local_invocations.values()],
    };
  });

  server.get('/api/agents/chat/user-events/', ({ account, events }) => {
    const stream = events();
    // Registered before `ready` goes out: whatever is published after a client has heard it
    // reaches that client too.
    streams.set(stream, account.id);
    stream.onClose(() => streams.delete(stream));
    stream.send({ type: 'ready' });
  });

  return {
    publish(accountId, event) {
      const { runs, interactions, local_invocations } = of(accountId);
      // `interaction_id` wins over `approval_id`. The resolving event must carry the same id as
      // the pending one, or the entry stays.
      const interaction = String(event.interaction_id ?? event.approval_id);
      if (event.type === 'run_status') {
        // One run per conversation: a newer active one replaces the earlier. Any status outside
        // the list, or none, removes the entry.
        if (ACTIVE_RUN_STATUSES.includes(event.status ?? '')) runs.set(String(event.conversation_id), event);
        else runs.delete(String(event.conversation_id));
      }
      if (event.type === 'interaction_pending') interactions.set(interaction, event);
      if (event.type === 'interaction_resolved') interactions.delete(interaction);
      if (event.type === 'local_invocation_awaiting') local_invocations.set(String(event.invocation_id), event);
      if (event.type === 'local_invocation_resolved') local_invocations.delete(String(event.invocation_id));
      // Events of other types change no map but are still sent.
      for (const [stream, reader] of streams) if (reader === accountId) stream.send(event);
    },
  };
}
