/**
 * What this window has sent for a record without an answer. The server may have it, or get it a little later: so there is
 * something to save even if the author has taken everything back, and what the server has of it is no colleague's work.
 */
import isEqual from 'lodash/isEqual';
import pickBy from 'lodash/pickBy';
import { createStore, useStore } from 'zustand';
import type { PlainRecord } from '../../../kernel/records';
import { onLogout } from '../../core/session';

export interface Sent<Value> {
  changes: Partial<Value>;
  /** The same as the editor had it, without the work of others with which it was joined. */
  own: Partial<Value>;
}

/** By record, the last one at the end. */
const lost = createStore<Readonly<Record<string, readonly Sent<object>[]>>>(() => ({}));

export const lostFor = <Value extends object>(record: string): readonly Sent<Value>[] =>
  (lost.getState()[record] ?? []) as readonly Sent<Value>[];

export const rememberLost = (record: string, sent: Sent<object>): void =>
  lost.setState({ [record]: [...lostFor(record), sent] });

onLogout(() => lost.setState({}, true));

/** A later answer says what the server has. */
export function forgetLost(record: string): void {
  const { [record]: known, ...others } = lost.getState();
  if (known) lost.setState(others, true);
}

/** What a record has from them by now. */
export function arrivedIn(record: string, latest: PlainRecord): PlainRecord {
  const sent: PlainRecord = Object.assign({}, ...lostFor(record).map(({ changes }) => changes));
  return pickBy(latest, (value, name) => Object.hasOwn(sent, name) && isEqual(value ?? null, sent[name] ?? null));
}

/** For editors that save only what is changed: whether it is unknown what the server has. */
export const useLostAnswer = (record: string): boolean => useStore(lost, (all) => record in all);
