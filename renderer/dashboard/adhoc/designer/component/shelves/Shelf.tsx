/*
 * Lays out the fields of one shelf as chips and translates drag events into places, each a shelf
 * key with an index. The drag object is handed in and tells where a drop would land, so a shelf
 * marks itself only when the target carries its key. Texts and menus are asked for field by field.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ShelfField } from '../../../../../contracts/workspace';
import { classes } from '../../../../../shell/ui/classes';
import type { ShelfKey } from '../../../query/aggregations';
import { keyOf } from '../../../query/fields';
import { Chip, type ChipMenu } from './Chip';
import type { ChipDrag } from './useChipDrag';

interface ShelfProps {
  queryKey: ShelfKey;
  label: string;
  fields: readonly ShelfField[];
  drag: ChipDrag;
  /** Where fields are added without dragging. */
  add?: ReactNode;
  textOf(field: ShelfField): string;
  menuOf(field: ShelfField, index: number): ChipMenu;
}

/** A row on which fields stand as chips. */
export function Shelf({ queryKey, label, fields, drag, add, textOf, menuOf }: ShelfProps) {
  const { t } = useTranslation('pages/adHocDesigner');
  const { target } = drag;
  const isAimed = target?.queryKey === queryKey;
  // The free room of the row stands for the place behind the last chip: with three fields its
  // index is 3. No chip has that index, so then only the row is marked.
  const end = { queryKey, index: fields.length };
  return (
    // biome-ignore lint/a11y/useSemanticElements: it groups what was dropped on it
    <div role="group" aria-label={label} className="yqt-adhoc-shelf">
      <span>{label}</span>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: fields can also be added from a menu */}
      <div
        className={classes('yqt-adhoc-drop', isAimed && 'is-aimed')}
        onDragOver={(event) => drag.over(event, end, false)}
        onDragLeave={drag.leave}
        onDrop={(event) => drag.drop(event, end)}
      >
        {add}
        {fields.map((field, index) => {
          // DOM drag events bubble, so the row's handlers are next in line after the chip's. The
          // last argument of over tells the two apart, and only a drop on a chip names the field
          // under it.
          const place = { queryKey, index };
          const aimed = isAimed && target.index === index ? target.placement : undefined;
          return (
            <Chip
              key={keyOf(field)}
              field={field}
              text={textOf(field)}
              menu={menuOf(field, index)}
              aimed={aimed}
              onDragStart={(event) => drag.start(event, place, field)}
              onDragEnd={drag.end}
              onDragOver={(event) => drag.over(event, place, true)}
              onDrop={(event) => drag.drop(event, place, field)}
            />
          );
        })}
        {fields.length === 0 && <span className="yqt-adhoc-hint">{t('dropHere')}</span>}
      </div>
    </div>
  );
}
