import type { ControlKind } from '../../charts/core/definition/Block';
import { kindOf } from '../records/schema/kinds';
import type { ControlFactory, SchemaItem } from './contracts';

const factories = new Map<string, ControlFactory>();

/** Says which control edits the settings of each kind. */
export function registerControls(kinds: Readonly<Record<ControlKind, ControlFactory>>): void {
  for (const [kind, create] of Object.entries(kinds)) factories.set(kind, create);
}

/** What builds the control of a setting; nothing for a group, and for a kind that nobody has registered. */
export const factoryOf = (item: SchemaItem): ControlFactory | undefined => factories.get(kindOf(item) ?? '');
