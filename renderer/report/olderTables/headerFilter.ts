import { h } from '../../widgets/base/h';
import { displayText } from '../../widgets/base/texts';
import { LmCheckbox } from '../../widgets/choice/LmCheckbox';
import { LmCheckboxGroup } from '../../widgets/choice/LmCheckboxGroup';
import { LmInput } from '../../widgets/input/LmInput';
import { LmModal } from '../../widgets/modal/LmModal';

const MOST_TEXTS = 1000;

interface ValueRequest {
  title: string;
  /** The texts of the column in its order, each with the number of its rows. */
  texts: ReadonlyMap<string, number>;
  /** Those that may show; nothing while all do. */
  chosen?: ReadonlySet<string>;
  onConfirm(chosen: ReadonlySet<string> | undefined): void;
}

/** Asks which texts of a column may show. Returns the function that closes it. */
export function askValues({ title, texts, chosen, onConfirm }: ValueRequest): () => void {
  const ticked = new Set(chosen ?? texts.keys());
  const box = h('div', 'lm-older-table_values').el;
  const search = new LmInput(box, { placeholder: displayText('搜索'), onInput: () => draw() });
  const all = new LmCheckbox(box, {
    label: displayText('全选'),
    onChange: (isOn: boolean) => {
      for (const text of shown) {
        if (isOn) ticked.add(text);
        else ticked.delete(text);
      }
      draw();
    },
  });
  const list = box.appendChild(h('div', 'lm-older-table_value-list').el);
  let shown: string[] = [];
  let group: LmCheckboxGroup<string> | undefined;

  function draw(): void {
    const wanted = String(search.getValue() ?? '')
      .trim()
      .toLowerCase();
    shown = [...texts.keys()].filter((text) => text.toLowerCase().includes(wanted)).slice(0, MOST_TEXTS);
    group?.destroy();
    group = new LmCheckboxGroup<string>(list, {
      options: shown.map((value) => ({ value, label: `${value || displayText('空')} (${texts.get(value)})` })),
      value: shown.filter((text) => ticked.has(text)),
      onChange: (values: string[]) => {
        for (const text of shown) ticked.delete(text);
        for (const text of values) ticked.add(text);
        showAll();
      },
    });
    showAll();
  }
  function showAll(): void {
    const count = shown.filter((text) => ticked.has(text)).length;
    all.setChecked(count > 0 && count === shown.length);
    all.setIndeterminate(count > 0 && count < shown.length);
  }
  draw();

  const modal = new LmModal({
    title,
    width: 360,
    content: box,
    okText: displayText('确定'),
    cancelText: displayText('取消'),
    onOk: () => {
      // No choice, like every choice, shows all rows.
      const isAll = ticked.size === 0 || [...texts.keys()].every((text) => ticked.has(text));
      onConfirm(isAll ? undefined : new Set(ticked));
    },
    afterClose: () => {
      for (const widget of [search, all, group]) widget?.destroy();
      modal.destroy();
    },
  });
  modal.open();
  return () => modal.close();
}
