import type { TableModel } from '../../dashboard/table/model/contracts';
import { sortPositions } from '../../dashboard/table/view/sort';
import { h } from '../../widgets/base/h';
import type { PlacementRules } from '../../widgets/base/placement';
import { LmCheckbox } from '../../widgets/choice/LmCheckbox';
import { LmCheckboxGroup } from '../../widgets/choice/LmCheckboxGroup';
import { LmInput } from '../../widgets/input/LmInput';
import { LmPopover } from '../../widgets/popover/LmPopover';

const MOST_TEXTS = 1000;

/** The texts of a column in its order, each with the number of its rows. */
export function textsOf(model: TableModel, ci: number): Map<string, number> {
  const { source, columns, rows } = model;
  const places = new Map<unknown, { first: number; count: number }>();
  for (const { type, position } of rows) {
    if (type === 'total') continue;
    const value = source.value(position, ci);
    const known = places.get(value);
    if (known) known.count++;
    else places.set(value, { first: position, count: 1 });
  }
  const firsts = Int32Array.from(places.values(), ({ first }) => first);
  sortPositions(firsts, model, [{ columnKey: columns[ci]!.key, direction: 'asc' }]);
  const texts = new Map<string, number>();
  for (const first of firsts) {
    const text = source.text(first, ci);
    texts.set(text, (texts.get(text) ?? 0) + places.get(source.value(first, ci))!.count);
  }
  return texts;
}

interface ValueRequest {
  /** Lies over the header cell of the column. */
  host: HTMLElement;
  /** The texts of the column in its order, each with the number of its rows. */
  texts: ReadonlyMap<string, number>;
  /** Those that may show; nothing while all do. */
  chosen?: ReadonlySet<string>;
  say(chinese: string): string;
  /** Hears of each choice. */
  onChange(chosen: ReadonlySet<string> | undefined): void;
  onClose(): void;
}

/** A list as long as this one stays inside the window. */
class ValueCard extends LmPopover {
  protected override get _rules(): PlacementRules {
    return { ...super._rules, flip: 4, clamp: 4, shift: true };
  }
}

/** Shows which texts of a column there are, for its reader to choose from. Returns the function that closes it. */
export function askValues({ host, texts, chosen, say, onChange, onClose }: ValueRequest): () => void {
  const ticked = new Set(chosen ?? texts.keys());
  const box = h('div', 'lm-older-table_values').el;
  const search = new LmInput(box, { placeholder: say('搜索'), allowClear: true, onInput: () => draw() });
  const all = new LmCheckbox(box, {
    children: say('全选'),
    onChange: (isOn: boolean) => {
      take(isOn ? found : [], found);
      group.setValue(shown.filter((text) => ticked.has(text)));
    },
  });
  /** All that the search has found, and the first of them, which the list has room for. */
  let found: string[] = [];
  let shown: string[] = [];
  const group = new LmCheckboxGroup<string>(box, { onChange: (values) => take(values, shown) });

  /** Of these texts only the values may show. */
  function take(values: readonly string[], of: readonly string[]): void {
    for (const text of of) ticked.delete(text);
    for (const text of values) ticked.add(text);
    showAll();
    // No choice, like every choice, shows all rows.
    const isAll = ticked.size === 0 || [...texts.keys()].every((text) => ticked.has(text));
    onChange(isAll ? undefined : new Set(ticked));
  }
  function showAll(): void {
    const count = found.filter((text) => ticked.has(text)).length;
    all.setChecked(count > 0 && count === found.length);
    all.setIndeterminate(count > 0 && count < found.length);
  }
  function draw(): void {
    const wanted = String(search.getValue() ?? '')
      .trim()
      .toLowerCase();
    found = [...texts.keys()].filter((text) => text.toLowerCase().includes(wanted));
    shown = found.slice(0, MOST_TEXTS);
    group.setValue(shown.filter((text) => ticked.has(text)));
    group.setOptions(shown.map((value) => ({ value, label: `${value || say('空')} (${texts.get(value)})` })));
    showAll();
  }
  draw();

  const popover = new ValueCard(host, {
    content: box,
    trigger: 'click',
    placement: 'bottomRight',
    showArrow: false,
    onOpenChange: (isOpen) => {
      if (!isOpen) end();
    },
  });
  let isEnded = false;
  const end = () => {
    if (isEnded) return;
    isEnded = true;
    for (const widget of [search, all, group, popover]) widget.destroy();
    onClose();
  };
  popover.show();
  search.focus();
  return end;
}
