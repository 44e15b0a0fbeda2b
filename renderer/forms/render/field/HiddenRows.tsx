/*
 * While the form is being checked, mounts the rows that the list's widget left out, so that the
 * rules of their fields take part. The "check" place keeps the controls themselves from being
 * drawn, and the rows go again when the check ends.
 */
import { use } from 'react';
import { useStore } from 'zustand';
import { useRenderContext } from '../context';
import type { ListRow, ListWidgetProps } from '../registry';
import { mayBeWrong } from './checkRow';
import { FieldPlace } from './FieldPlace';
import { LockAround } from './RenderCore';
import { RowFields } from './RowFields';

/** The rows that a list doesn't draw, for as long as the form is checked: what is wrong in them counts too. */
export function HiddenRows({ list, drawn }: { list: ListWidgetProps; drawn: readonly ListRow[] }) {
  const { engine, t } = useRenderContext();
  const isChecking = useStore(engine.store, (state) => state.isChecking);
  const lock = use(LockAround);
  const { items } = list.schema;
  // Only the counts are compared, so `drawn` must hold rows of this list, each once: 10 of 10
  // leaves nothing to mount.
  if (!isChecking || !items || drawn.length === list.fields.length) return null;
  const isDrawn = new Set(drawn.map(({ name }) => name));
  const state = engine.store.getState();
  const isOpen = ({ name }: ListRow) =>
    !isDrawn.has(name) && mayBeWrong(items, [...list.rootPath, name], state, (key, title) => t(key, { title }), lock);
  return (
    <FieldPlace value="check">
      {list.fields.filter(isOpen).map(({ key, name }) => (
        <RowFields key={key} {...list} position={name} />
      ))}
    </FieldPlace>
  );
}
