/*
 * Draws rows below each other and leaves out those out of view in a long list. Empty blocks above
 * and below take the height of the missing rows, so the scroll bar keeps its range, and HiddenRows
 * learns which rows are drawn.
 */
import { HiddenRows } from '../../field/HiddenRows';
import { RowFields } from '../../field/RowFields';
import { useRowsInView } from '../../field/useRowsInView';
import { useShown } from '../../field/useShown';
import { registerWidget } from '../../registry';
import { ListFrame, type ListSettings, RemoveButton } from './ListFrame';

/**
 * Handed to useRowsInView as the height of a row; in a long list, followRow is attached to the
 * drawn ones.
 */
const ROW_HEIGHT = 100;

/** Rows one under the other, of which only those in view are drawn. */
function RowList(list: ListSettings) {
  const rows = useRowsInView(list.fields, ROW_HEIGHT);
  // Scrolls to the requested row in a long list, where it may not be drawn yet.
  useShown(list.addons, ([row]) => typeof row === 'number' && rows.isLong && rows.scrollTo(row));
  return (
    <ListFrame list={list}>
      <div className={rows.isLong ? 'fr-long' : undefined} ref={rows.box}>
        <div style={{ height: rows.before }} />
        {rows.rows.map(({ key, name }) => (
          <div key={key} className="fr-row-place" ref={rows.isLong ? rows.followRow(key) : undefined}>
            <div className="fr-row">
              <span className="fr-row-number">{name + 1}</span>
              <RowFields {...list} position={name} />
              <RemoveButton list={list} position={name} />
            </div>
          </div>
        ))}
        <div style={{ height: rows.after }} />
      </div>
      <HiddenRows list={list} drawn={rows.rows} />
    </ListFrame>
  );
}

for (const widget of ['list', 'list1', 'virtualList', 'simpleList']) registerWidget({ widget, component: RowList });
