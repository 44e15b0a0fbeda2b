import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { deepCopy, isRecord, type PlainRecord } from '../../../kernel/records';

/**
 * What the designers start with, as a settings record. Settings below a control stand beside it, those of a group under
 * its key. Later ones win.
 */
export function buildSchemaDefaults(schema: readonly SchemaBlock[] | undefined): PlainRecord {
  const defaults: PlainRecord = {};
  const visit = (nodes: readonly SchemaBlock[] | undefined, parent: PlainRecord) => {
    for (const node of nodes ?? []) {
      const { key, widget, children } = node;
      if (key !== undefined && 'default' in node) parent[key] = deepCopy(node.default);
      const isGroup = key !== undefined && widget === undefined && children;
      if (isGroup && !isRecord(parent[key])) parent[key] = {};
      visit(children, isGroup ? (parent[key] as PlainRecord) : parent);
    }
  };
  visit(schema, defaults);
  return defaults;
}
