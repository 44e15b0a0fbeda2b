/** What the steps of a visual table read and yield, and which of them hang on one another. */
import type { DatasheetColumn, Diagnostic, VisualNode } from '../../contracts/data';
import { fieldKey } from '../../kernel/processing/values';
import { stepKind } from './kinds';
import { problem } from './kinds/kind';

export type Schemas = Readonly<Record<string, readonly DatasheetColumn[]>>;
type Fields = readonly DatasheetColumn[];

export const isEnabled = ({ enabled }: Pick<VisualNode, 'enabled'>): boolean => enabled !== false;

/** Repeats stay; empty ones and the present time are no fields. */
export const getVisualNodeReferencedFields = ({ type, config }: VisualNode): string[] =>
  (stepKind(type)?.reads(config) ?? []).filter(Boolean);

export const getVisualNodeProducedFields = ({ type, config }: VisualNode): string[] =>
  stepKind(type)?.yields(config) ?? [];

/** The keys that are new after a step, or that changed in it. */
export function getChangedOutputFields(inputFields: Fields = [], outputFields: Fields = []): string[] {
  const before = new Map(inputFields.map((field, place) => [fieldKey(field, place), field]));
  return outputFields.flatMap((field, place) => {
    const key = fieldKey(field, place);
    const known = before.get(key);
    const isSame =
      known?.data_type === field.data_type && known.axis_type === field.axis_type && known.name === field.name;
    return known && isSame ? [] : [key];
  });
}

export const previousStep = <Step extends VisualNode>(nodes: readonly Step[], position: number): Step | undefined =>
  nodes.slice(0, position).findLast(isEnabled);

/** What reaches the step at a position: what the last one before it gave, as far as that is known. */
export function inputFieldsAt(
  nodes: readonly VisualNode[],
  position: number,
  sourceFields: Fields,
  schemas: Schemas,
): Fields {
  const previous = previousStep(nodes, position);
  return (previous && schemas[previous.id]) ?? sourceFields;
}

/** The later steps that stop working without a step, and the fields by which. */
export function findVisualNodeDependents<Step extends VisualNode>({
  nodes = [],
  targetNodeId,
  sourceFields = [],
  nodeSchemas = {},
}: {
  nodes?: readonly Step[];
  targetNodeId: string;
  sourceFields?: Fields;
  nodeSchemas?: Schemas;
}): { fields: string[]; nodes: Step[] } {
  const start = nodes.findIndex(({ id }) => id === targetNodeId);
  if (start < 0) return { fields: [], nodes: [] };
  const affected = new Set<string>();
  const spread = (place: number) => {
    const node = nodes[place]!;
    const input = inputFieldsAt(nodes, place, sourceFields, nodeSchemas);
    const changed = getChangedOutputFields(input, nodeSchemas[node.id] ?? input);
    for (const key of [...changed, ...getVisualNodeProducedFields(node)]) if (key) affected.add(key);
  };
  spread(start);
  const dependents: Step[] = [];
  for (let place = start + 1; place < nodes.length; place++) {
    const node = nodes[place]!;
    if (!isEnabled(node) || !getVisualNodeReferencedFields(node).some((key) => affected.has(key))) continue;
    dependents.push(node);
    spread(place);
  }
  return { fields: [...affected], nodes: dependents };
}

/** What is wrong with a step's settings, as far as the page can tell. */
export function validateVisualNode(
  node: VisualNode,
  fields: Fields = [],
  { validateFieldReferences = true } = {},
): { valid: boolean; diagnostics: Diagnostic[] } {
  const kind = stepKind(node.type);
  const diagnostics = kind?.check(node.config, fields) ?? [problem('unknown_kind', '不支持的步骤')];
  if (validateFieldReferences && !diagnostics.length) {
    const known = new Set(fields.map(fieldKey));
    const missing = [...new Set(getVisualNodeReferencedFields(node))].filter((key) => !known.has(key));
    if (missing.length) diagnostics.push({ ...problem('field_missing', '字段不存在'), fields: missing });
  }
  return { valid: diagnostics.length === 0, diagnostics };
}
