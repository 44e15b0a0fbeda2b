/*
 * Builds the menus of chips, for fields on shelves and for fields on channels. Every entry ends in
 * a function from the shelf rules that makes a new configuration, which goes out in one of two
 * ways. Entries that act at once change the configuration the menu was built from and call
 * onChange. Entries that open a dialog go through onLatest, so that confirming doesn't undo what
 * was changed while it stood open. Groups of entries are lists, and an empty one simply adds
 * nothing.
 */
import type { MenuProps } from 'antd';
import type { AdHocDataSet, ComponentPageConfig, ShelfField } from '../../../../contracts/workspace';
import type { Say } from '../../../../locales/texts';
import { feedback } from '../../../../shell/core/feedback';
import type { Channel } from '../../encodings/capabilities';
import { DETAIL_TABLE, type ShelfKey } from '../../query/aggregations';
import { isAggregated, keyOf, nameOf } from '../../query/fields';
import { canPartition } from '../../query/shelves';
import { fieldItems, LONG_MENU } from './AddField';
import { editConditions } from './dialogs/conditions';
import { editFormat } from './dialogs/format';
import { canMark } from './properties/store';
import { getAggregateOptions } from './shelves/aggregateOptions';
import type { ChipMenu } from './shelves/Chip';
import {
  dropDrillLevels,
  getQueryDrillPath,
  moveChip,
  removeDrillLevel,
  removeEncodingField,
  removeShelfField,
  type ShelfPlace,
  setMeasureRole,
  sortShelfField,
  type Updater,
  updateDrillLevel,
  updateEncodingField,
  updateShelfField,
  viewOf,
} from './shelves/rules';

type Items = NonNullable<MenuProps['items']>;
type Translate = Say<'pages/adHocDesigner'>;

interface MenuRequest {
  config: ComponentPageConfig;
  dataSets: readonly AdHocDataSet[];
  /**
   * For changes that are made at the moment of the click.
   */
  onChange(config: ComponentPageConfig): void;
  /** Changes the component as it is by then: a dialog may have been open for long. */
  onLatest(change: (config: ComponentPageConfig) => ComponentPageConfig): void;
  /** Asks which values of a measure are marked. */
  onMark(field: ShelfField, place: ShelfPlace): void;
  t: Translate;
}

const aggregateItems = (
  field: ShelfField,
  shelf: ShelfKey,
  { config, t }: MenuRequest,
  update: (change: Updater) => void,
): Items => {
  const options = getAggregateOptions(field, shelf, config.chartType, t as never);
  // Without options the whole submenu is left out rather than shown empty.
  if (options.length === 0) return [];
  const children = options.map(({ value, label }) => ({
    key: `aggregate:${value}`,
    label,
    // Choosing "none" also resets aggregateConfigured, while any other choice sets it.
    onClick: () => update((own) => ({ ...own, aggregate: value, aggregateConfigured: value !== 'none' })),
  }));
  return [{ key: 'aggregate', label: t('aggregation'), children }];
};

/**
 * The first choice is undefined and takes the sorting away; it borrows the name "none" for its key
 * and its text.
 */
const sortItems = (t: Translate, onSort: (sort: ShelfField['sort']) => void): Items => [
  {
    key: 'sort',
    label: t('sort'),
    children: ([undefined, 'asc', 'desc'] as const).map((sort) => ({
      key: `sort:${sort ?? 'none'}`,
      label: t(`sorts.${sort ?? 'none'}`),
      onClick: () => onSort(sort),
    })),
  },
];

/** `edit` changes the field in the component as it is by then. */
const formatItem = (t: Translate, field: ShelfField, edit: (change: Updater) => void): Items => [
  {
    key: 'format',
    label: t('format'),
    // Nobody waits for the dialog. Its callback runs only when a format was confirmed, and merges
    // it into the field as it is by then, so that other properties changed meanwhile survive.
    onClick: () => void editFormat(field, (format) => edit((own) => ({ ...own, format }))),
  },
];

/**
 * The divider belongs to the entry, so the entry has to come last in a menu.
 */
const removeItem = (t: Translate, onClick: () => void): Items => [
  { type: 'divider' },
  { key: 'remove', label: t('common:shanchu'), danger: true, onClick },
];

/** The same as dragging a chip along its shelf, or to another one. */
function moveItems({ config, onChange, t }: MenuRequest, place: ShelfPlace): Items {
  const { queryKey, index } = place;
  const query = viewOf(config);
  // Disables steps that would leave the shelf. In a shelf of three, the first chip aims before -1
  // and the last one after 3, and both are disabled. A move to another shelf aims "before" its
  // length, which is the end, and stays enabled even where that shelf is empty.
  const to = (key: string, label: string, target: ShelfPlace, placement: 'before' | 'after' = 'before') => ({
    key: `move:${key}`,
    label,
    disabled: target.index < 0 || (placement === 'after' && target.index >= query[queryKey].length),
    onClick: () => onChange(moveChip(config, place, target, placement)),
  });
  const others = (['rows', 'columns', 'measures'] as const).filter((other) => other !== queryKey);
  // Filters stay on their shelf, and in a detail table no chip changes shelves.
  const hasOthers = queryKey !== 'filters' && config.chartType !== DETAIL_TABLE;
  const children = [
    ...(query[queryKey].length > 1
      ? [
          to('before', t('oneBefore'), { queryKey, index: index - 1 }),
          to('after', t('oneAfter'), { queryKey, index: index + 1 }, 'after'),
        ]
      : []),
    ...(hasOthers ? others.map((other) => to(other, t(other), { queryKey: other, index: query[other].length })) : []),
  ];
  // A lone chip that can't change shelves has nowhere to go and gets no submenu.
  return children.length > 0 ? [{ key: 'move', label: t('move'), children }] : [];
}

/** Levels are added as if they were held over the field. */
function addLevelItems({ config, dataSets, onChange, t }: MenuRequest, field: ShelfField): Items {
  const children = fieldItems(dataSets, (level) => {
    // Strange levels only cause a warning; the configuration that comes back is applied either
    // way.
    const { config: next, hasStrangers } = dropDrillLevels(config, field, [level]);
    if (hasStrangers) feedback?.message.warning(t('strangeDrillLevel'));
    onChange(next);
  });
  return children.length > 0 ? [{ key: 'addLevel', label: t('addLevel'), popupClassName: LONG_MENU, children }] : [];
}

/** What can be done with a field on a shelf. */
export function shelfMenu(request: MenuRequest, queryKey: ShelfKey, field: ShelfField, index: number): ChipMenu {
  // What is offered depends on the shelf. Filters get conditions in place of sorting and format,
  // only rows have drill levels, and a measure that serves as a partition has neither aggregation
  // nor marks.
  const { config, onChange, t } = request;
  const place = { queryKey, index };
  const update = (change: Updater) => onChange(updateShelfField(config, place, change));
  // The change is worked out from the latest configuration, not from the one that update uses.
  const editLater = (change: Updater) => request.onLatest((latest) => updateShelfField(latest, place, change));
  const onRemove = () => onChange(removeShelfField(config, place));
  const isPartition = field.role === 'partition';
  // The path starts with the field itself, which is cut off here. The calls below add 1 to get
  // back to places in the path: of a path of three, the two levels listed have the places 1 and 2.
  const levels = queryKey === 'rows' ? getQueryDrillPath(viewOf(config), field).slice(1) : [];
  const items: Items = [
    ...(queryKey === 'measures' && !isPartition ? aggregateItems(field, queryKey, request, update) : []),
    ...(queryKey === 'filters'
      ? [
          {
            key: 'conditions',
            label: t('conditions'),
            // The dialog hands over groups that are already completed, and they replace the old
            // ones as a whole.
            onClick: () => editConditions(field, (conditions) => editLater((own) => ({ ...own, conditions }))),
          },
        ]
      : [...sortItems(t, (sort) => onChange(sortShelfField(config, place, sort))), ...formatItem(t, field, editLater)]),
    ...(queryKey === 'measures' && !isPartition && canMark(config.chartType)
      ? [{ key: 'marks', label: t('marks'), onClick: () => request.onMark(field, place) }]
      : []),
    ...(queryKey === 'measures' && canPartition(config.chartType)
      ? [
          {
            key: 'role',
            label: t(isPartition ? 'asValue' : 'asPartition'),
            // A single entry serves as a switch: it offers the role that the measure doesn't have
            // now.
            onClick: () => onChange(setMeasureRole(config, index, isPartition ? 'value' : 'partition')),
          },
        ]
      : []),
    ...(levels.length > 0
      ? [
          {
            key: 'levels',
            label: t('drillLevels'),
            children: levels.map((level, below) => ({
              key: `level:${keyOf(level)}`,
              label: nameOf(level),
              children: [
                ...formatItem(t, level, (change) =>
                  request.onLatest((latest) => updateDrillLevel(latest, keyOf(field), below + 1, change)),
                ),
                ...removeItem(t, () => onChange(removeDrillLevel(config, keyOf(field), below + 1))),
              ],
            })),
          },
        ]
      : []),
    ...(queryKey === 'rows' ? addLevelItems(request, field) : []),
    ...moveItems(request, place),
    ...removeItem(t, onRemove),
  ];
  // The remove handler is the same one that the last entry uses, so both ways of removing do the
  // same.
  return { items, onRemove };
}

/** What can be done with a field on a channel. */
export function channelMenu(request: MenuRequest, channel: Channel, field: ShelfField, index: number): ChipMenu {
  // Channels offer less than shelves: their fields are neither sorted nor moved from here.
  const { config, onChange, t } = request;
  const update = (change: Updater) => onChange(updateEncodingField(config, channel, index, change));
  const onRemove = () => onChange(removeEncodingField(config, channel, index));
  // An aggregated field gets the choices of the measures shelf, as a channel isn't a shelf and has
  // no list of its own. Other fields start with the format.
  const items: Items = [
    ...(isAggregated(field) ? aggregateItems(field, 'measures', request, update) : []),
    ...formatItem(t, field, (change) =>
      request.onLatest((latest) => updateEncodingField(latest, channel, index, change)),
    ),
    ...removeItem(t, onRemove),
  ];
  return { items, onRemove };
}
