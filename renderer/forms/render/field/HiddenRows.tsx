import { useStore } from 'zustand';
import { useRenderContext } from '../context';
import type { ListRow, ListWidgetProps } from '../registry';
import { FieldPlace } from './FieldPlace';
import { RowFields } from './RowFields';

/** The rows that a list doesn't draw, for as long as the form is checked: what is wrong in them counts too. */
export function HiddenRows({ list, drawn }: { list: ListWidgetProps; drawn: readonly ListRow[] }) {
  const { engine } = useRenderContext();
  const isChecking = useStore(engine.store, (state) => state.isChecking);
  if (!isChecking || drawn.length === list.fields.length) return null;
  const isDrawn = new Set(drawn.map(({ name }) => name));
  return (
    <FieldPlace value="check">
      {list.fields
        .filter(({ name }) => !isDrawn.has(name))
        .map(({ key, name }) => (
          <RowFields key={key} {...list} position={name} />
        ))}
    </FieldPlace>
  );
}
