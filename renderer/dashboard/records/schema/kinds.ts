import type { ControlKind } from '../../../charts/core/definition/Block';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';

/** The codes by which older schemas name a control. */
const KIND_CODES: Readonly<Record<number, ControlKind>> = {
  1: 'input',
  2: 'select',
  4: 'switch',
  5: 'colorPicker',
  6: 'slider',
  8: 'gradient',
  20: 'fontStyle',
  21: 'iconToggle',
  24: 'fieldText',
  26: 'optionList',
  28: 'radius',
  29: 'radio',
  34: 'seriesColors',
  50: 'params',
  100: 'picture',
};

/** The kind of control that edits a setting; nothing for a group. */
export const kindOf = ({ widget }: Pick<SchemaBlock, 'widget'>): ControlKind | undefined =>
  KIND_CODES[Number(widget)] ?? (typeof widget === 'string' ? (widget as ControlKind) : undefined);

/** The settings of each entry, where a control edits a list of them. */
export const formOf = ({ group, option }: SchemaBlock): SchemaBlock[] =>
  (group ?? option?.filter((one) => 'key' in one) ?? []) as SchemaBlock[];
