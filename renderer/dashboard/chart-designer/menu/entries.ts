/*
 * Builds the menu of a bound field from the kinds of entries that its zone allows. `menuOf` asks
 * one maker for each kind, and a maker returns nothing where its entry does not apply to the chart
 * type, the dataset or the field. Entries do their work only when run: they derive a new chart
 * from `session.chart` and pass it to `session.edit`, some after a dialog has answered. The field
 * itself is never changed in place.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { getAggLabel, getColumnName, isTextOfKey } from '../../../charts/core/base/texts';
import { sortDirection } from '../../../charts/core/data/columns';
import type { TextKey } from '../../../charts/core/definition/Block';
import type { DatasheetColumn } from '../../../contracts/data';
import type { BoundField } from '../../../contracts/widget';
import { type AggregationName, cellAggType } from '../../../kernel/aggregation';
import { editFieldFilter } from '../../designer-panels/conditions/dialogs';
import { editFieldFormat } from '../../designer-panels/FieldFormat';
import { editProgress } from '../../designer-panels/tables/ProgressDialog';
import { t as panelText } from '../../designer-panels/toolkit';
import { editWarnings } from '../../designer-panels/warnings/WarnDialog';
import { isTable } from '../../table';
import { calculationMenu } from '../advanced/menu';
import {
  changeField,
  dropFields,
  fieldsIn,
  isBeside,
  levelsOf,
  moveField,
  switchField,
  type Zone,
} from '../binding/fields';
import type { Session } from '../binding/Session';
import { t } from '../texts';
import { choice, type MenuEntry } from './choice';

/**
 * A new kind needs a maker in `makers`, which the compiler demands, and a place in `ENTRIES`,
 * without which it is never shown.
 */
type EntryKind =
  | 'move'
  | 'deeper'
  | 'sort'
  | 'format'
  | 'warn'
  | 'progress'
  | 'calculation'
  | 'filter'
  | 'aggregate'
  | 'switch'
  | 'meaning'
  | 'levels'
  | 'delete';

/**
 * The order within a zone is the order in the menu.
 */
const ENTRIES: Record<Zone, readonly EntryKind[]> = {
  indexs: ['sort', 'format', 'switch', 'meaning', 'levels', 'deeper', 'move', 'delete'],
  columns: ['sort', 'format', 'warn', 'aggregate', 'switch', 'move', 'delete', 'calculation', 'progress'],
  selectors: ['sort', 'format', 'switch', 'move', 'delete'],
  filters: ['aggregate', 'filter', 'move', 'delete'],
  tooltips: ['format', 'aggregate', 'move', 'delete'],
};

/** What the menu of a field offers. */
export function menuOf(session: Session, zone: Zone, field: BoundField): MenuEntry[] {
  const kinds = ENTRIES[zone];
  // What is gone has to be replaced before anything else makes sense.
  const ordered =
    field.noSuchField && kinds.includes('switch')
      ? ['switch' as const, ...kinds.filter((kind) => kind !== 'switch')]
      : kinds;
  // A maker's undefined becomes an empty list, which `flatMap` drops, so no gap is left in the
  // menu.
  return ordered.flatMap((kind) => makers[kind](session, zone, field) ?? []);
}

type Maker = (session: Session, zone: Zone, field: BoundField) => MenuEntry | undefined;

/**
 * Settings are applied to the field with this uuid; null takes the field out.
 */
const change = (session: Session, { uuid }: BoundField, settings: Partial<BoundField> | null) =>
  session.edit(changeField(session.chart, uuid, settings));

/** Edits a setting in a dialog that the preview follows. */
async function tryOut<Key extends 'warn' | 'processbar'>(
  session: Session,
  { uuid }: BoundField,
  key: Key,
  ask: (changed: (value: BoundField[Key]) => void) => Promise<BoundField[Key] | null>,
): Promise<void> {
  // Built from the chart at the time of each call, so that the trial values and the final one take
  // the same way.
  const withValue = (value: BoundField[Key]) => changeField(session.chart, uuid, { [key]: value });
  const value = await ask((tried) => session.tryOut(withValue(tried)));
  // An answer is recorded as an edit. Without one, the trial is called off, or the preview would
  // keep showing the last value tried.
  if (value) session.edit(withValue(value));
  else session.tryOut(null);
}

const AGGREGATIONS: (AggregationName | 'none')[] = [
  'none',
  ...(Object.values(cellAggType.AggDict) as AggregationName[]),
];

/**
 * Each maker gets the field as it was when the menu opened.
 */
const makers: Record<EntryKind, Maker> = {
  sort: (session, _zone, field) => {
    // The mark goes by direction and not by the stored key, so a sort that gives no direction is
    // shown as the default one.
    const now = sortDirection(field.sort);
    const by = (key: string, text: string, direction: 1 | -1 | undefined) =>
      choice(`sort ${key}`, text, now === direction, () => change(session, field, { sort: key }));
    const children = [by('none', t('morenpaixu'), undefined), by('asc', t('shengxu'), 1), by('desc', t('jiangxu'), -1)];
    return { key: 'sort', label: t('paixu'), children };
  },

  format: (session, zone, field) => ({
    key: 'format',
    label: t('geshi'),
    run: async () => {
      const { columns } = session.dataset;
      const format = await editFieldFormat(
        { field, isSelector: zone === 'selectors', fields: columns },
        session.context,
      );
      // Without an answer from the dialog the record stays untouched, and no step is made.
      if (format) change(session, field, { format });
    },
  }),

  warn: (session, _zone, field) => {
    // Types that don't support warnings get no entry, whatever rules the field may still hold.
    if (!session.type.supportWarn) return undefined;
    const run = () =>
      tryOut(session, field, 'warn', (changed) =>
        editWarnings({ rules: field.warn ?? [], context: session.context, changed }),
      );
    return { key: 'warn', label: panelText('yujing'), run };
  },

  progress: (session, _zone, field) => {
    if (!isTable(session.chart.type)) return undefined;
    const run = () =>
      tryOut(session, field, 'processbar', (changed) => editProgress(field.processbar ?? {}, session.context, changed));
    return { key: 'progress', label: chartshow.t('jindutiao'), run };
  },

  calculation: (session, _zone, field) =>
    // Cells of a grid show plain measures.
    session.type.dataType === 4 ? undefined : calculationMenu(session, field),

  filter: (session, _zone, field) => ({
    key: 'filter',
    label: t('guolvtiaojian'),
    run: async () => {
      const conditions = await editFieldFilter(field);
      // The old `_filter` is emptied in the same edit, so it can't remain beside the new
      // conditions.
      if (conditions) change(session, field, { conditions, _filter: undefined });
    },
  }),

  aggregate: (session, zone, field) => {
    // Holds for measures only: filters and tooltips keep this entry with the same chart type.
    if (zone === 'columns' && session.type.dataType === 3) return undefined;
    // A field whose aggregate can't be resolved counts as having none, so one choice has the mark
    // in that case too.
    const now = cellAggType.resolveAggName(field.aggregate) ?? 'none';
    const children = AGGREGATIONS.map((aggregate) =>
      choice(`aggregate ${aggregate}`, getAggLabel(aggregate) || t('wu'), aggregate === now, () =>
        change(session, field, { aggregate, aggregateConfigured: aggregate !== 'none' }),
      ),
    );
    return { key: 'aggregate', label: t('juhefangshi', { name: getAggLabel(now) || t('wu') }), children };
  },

  switch: (session, zone, field) => {
    // A selector's own column is taken and so is not offered, hence no mark there. Among measures,
    // filters and tooltips all columns are offered, and the present one is marked.
    const children = replacementsOf(session, zone).map((column, place) =>
      choice(`switch ${place}`, column.name, column.name === (field.field ?? field.name), () =>
        session.edit(switchField(session.chart, field.uuid, column, zone, session.type)),
      ),
    );
    return children.length > 0 ? { key: 'switch', label: t('qiehuanziduan'), children } : undefined;
  },

  meaning: (session, _zone, field) => {
    // The meanings belong to the widget. Without a widget, or with one that names none, the entry
    // is left out.
    const { indexsTypes = [] } = (session.widget() ?? {}) as { indexsTypes?: { name: string; value: TextKey }[] };
    if (indexsTypes.length === 0) return undefined;
    const { indexsType } = field;
    const children = indexsTypes.map(({ name, value }) => {
      // Older records hold the name in the language of their author.
      const isChosen = indexsType === value || indexsType === name || isTextOfKey(indexsType, value);
      return choice(`meaning ${value}`, name, isChosen, () => change(session, field, { indexsType: value }));
    });
    return { key: 'meaning', label: t('weiduhanyi'), children };
  },

  levels: (session, _zone, field) => {
    const levels = levelsOf(field);
    // A single level has nothing to be ordered against.
    if (levels.length < 2) return undefined;
    const order = (next: BoundField[]) => change(session, field, { drill: next });
    const children = levels.map((level, place): MenuEntry => {
      // `toSpliced` and `with` return copies, so the levels in the record stay as they are until
      // the edit.
      const others = levels.toSpliced(place, 1);
      const isSorted = (direction: 1 | -1 | undefined) => sortDirection(level.sort) === direction;
      const sorted = (sort: string) => order(levels.with(place, { ...level, sort }));
      return {
        key: `level ${place}`,
        label: getColumnName(level),
        children: [
          {
            key: `up ${place}`,
            label: t('shangyi'),
            disabled: place === 0,
            // Places refer to the list without this level. For B in A, B, C the others are A, C,
            // and putting B in at 0 gives B, A, C.
            run: () => order(others.toSpliced(place - 1, 0, level)),
          },
          {
            key: `down ${place}`,
            label: t('xiayi'),
            disabled: place === levels.length - 1,
            // For B in A, B, C this puts it in at 2 of A, C and gives A, C, B.
            run: () => order(others.toSpliced(place + 1, 0, level)),
          },
          {
            key: `level format ${place}`,
            label: t('geshi'),
            run: async () => {
              const format = await editFieldFormat({ field: level, fields: session.dataset.columns }, session.context);
              // Addressed to the level by its own uuid, whereas order and sort rewrite the whole
              // `drill` of the field.
              if (format) change(session, level, { format });
            },
          },
          choice(`level asc ${place}`, t('shengxu'), isSorted(1), () => sorted('asc')),
          choice(`level desc ${place}`, t('jiangxu'), isSorted(-1), () => sorted('desc')),
          { key: `remove ${place}`, label: t('yichu'), run: () => order(others) },
        ],
      };
    });
    return { key: 'levels', label: t('xiazuancengji'), children };
  },

  deeper: (session, zone, field) => {
    // A dimension with a role gets no levels.
    if (session.edited.isDrawnOnly || field.role) return undefined;
    // Only the columns of this field's own levels are left out here, not those of other
    // dimensions.
    const taken = levelsOf(field).map((level) => level.field ?? level.name);
    const children = (session.dataset.columns ?? [])
      .filter(({ name }) => !taken.includes(name))
      .map((column, place) => ({
        key: `deeper ${place}`,
        label: column.name,
        // `into` makes the column a level of this field, the same way as dropping it on the chip.
        run: () => session.edit(dropFields(session.chart, [column], { zone, into: field.uuid }, session.type).chart),
      }));
    return children.length > 0 ? { key: 'deeper', label: t('tianjiacengji'), children } : undefined;
  },

  /** The same as dragging it along its list, or to another one that takes such fields. */
  move: (session, zone, field) => {
    // Places are counted among the fields beside this one, not in the whole zone.
    const list = fieldsIn(session.chart, zone).filter(isBeside(field));
    const place = list.findIndex(({ uuid }) => uuid === field.uuid);
    // At either end the entry stays visible but disabled: for the first of three fields, `at` is
    // -1 towards the front and 1 towards the back.
    const to = (at: number, label: string): MenuEntry => ({
      key: `move ${at - place}`,
      label,
      disabled: at < 0 || at >= list.length,
      run: () => session.edit(moveField(session.chart, field.uuid, at)),
    });
    // Only dimensions can change to another axis, and only in types that list several.
    const others = zone === 'indexs' ? (session.type.multiIndex ?? []) : [];
    const children = [
      ...(list.length > 1 ? [to(place - 1, t('qianyi')), to(place + 1, t('houyi'))] : []),
      ...others
        .filter(({ axis }) => axis !== (field.axis ?? 1))
        .map(({ name, axis }) => ({
          key: `move to ${axis}`,
          label: name,
          // The axis is changed first, so that the move then counts in the new list; an infinite
          // place means its end. Both make one edit.
          run: () =>
            session.edit(
              moveField(changeField(session.chart, field.uuid, { axis }), field.uuid, Number.POSITIVE_INFINITY),
            ),
        })),
    ];
    return children.length > 0 ? { key: 'move', label: t('yidong'), children } : undefined;
  },

  delete: (session, _zone, field) => ({ key: 'delete', label: t('shanchu'), run: () => change(session, field, null) }),
};

/** The fields of the dataset that another one can be switched to: dimensions and selectors stay different ones. */
function replacementsOf({ chart, dataset }: Session, zone: Zone): readonly DatasheetColumn[] {
  // Drill levels count as used too, so a column that is a lower level of any dimension is not
  // offered. Measures, filters and tooltips may repeat a column and get the full list.
  const { columns = [] } = dataset;
  if (zone !== 'indexs' && zone !== 'selectors') return columns;
  const bound = [...fieldsIn(chart, 'indexs').flatMap(levelsOf), ...fieldsIn(chart, 'selectors')];
  const taken = new Set(bound.map(({ field, name }) => field ?? name));
  return columns.filter(({ name }) => !taken.has(name));
}
