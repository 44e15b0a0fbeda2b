import type { Node } from 'prosemirror-model';
import type { DatasheetColumn } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { displayText } from '../../../widgets/base/texts';
import { newTokenAttributes } from '../fields/token';
import { documentSchema } from '../schema';

/** What can be dragged into a document. */
export type Resource =
  | { kind: 'field'; name: string; field: Partial<DatasheetColumn>; dataSet: { id: Id; name: string } }
  | { kind: 'component'; id: string; name: string };

/** A new piece of the document; nothing for what is no resource. */
export function createPiece(resource: Resource): Node | undefined {
  const { field, component } = documentSchema.nodes;
  if (resource.kind === 'field') {
    const { field: column, dataSet } = resource;
    return isRecord(column) && isRecord(dataSet)
      ? field!.create({ attributes: newTokenAttributes(column, dataSet) })
      : undefined;
  }
  if (resource.kind !== 'component') return undefined;
  const { id, name } = resource;
  return component!.create({ page: id || `component-${Date.now()}`, title: name || displayText('未命名组件') });
}

/** The same for what a drag brings, which may come from anywhere. */
export function readResource(data: string): Node | undefined {
  try {
    const resource: unknown = JSON.parse(data);
    return isRecord(resource) ? createPiece(resource as unknown as Resource) : undefined;
  } catch {
    return undefined;
  }
}
