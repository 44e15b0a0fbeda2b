/*
 * Builds the controls of the toolbar as small objects around an element, so that the toolbar can
 * treat them alike. State comes in through `show` and `enable`, and what the author chooses goes
 * out through the callback given at creation. The menu, the colour control and the borders control
 * all start from `button` and hang a popup widget on its element. What has to be remembered
 * between two choices lives in the closure of each control, which is why `destroy` must be called
 * on the item itself.
 */
import type { CleanHtml } from '../../../../kernel/html/markup';
import { h } from '../../../../widgets/base/h';
import { icon } from '../../../../widgets/base/icons';
import { holds } from '../../../../widgets/base/outside';
import { displayText } from '../../../../widgets/base/texts';
import { LmCheckbox } from '../../../../widgets/choice/LmCheckbox';
import { LmColorPicker } from '../../../../widgets/colour-picker/LmColorPicker';
import { LmDropdown } from '../../../../widgets/dropdown/LmDropdown';
import { LmPopover } from '../../../../widgets/popover/LmPopover';
import { LmSelect } from '../../../../widgets/report/LmSelect';
import { border_style } from '../../../grid/designer/choices';
import type { BorderChoice } from '../../../grid/model/borders';
import { borderIcon, ICONS } from '../icons';

/** What the toolbar is made of. Each item shows what the selected cell has, and tells what the author chose. */
export interface Item<Value = void> {
  el: HTMLElement;
  /**
   * Only `button` and `choice` react to this; the other items here take the call and do nothing.
   */
  show(value: Value): void;
  enable(isEnabled: boolean): void;
  destroy(): void;
}

const NAME = 'lm-report-tools';

/** A press leaves the keys with the sheet. */
export function button(title: string, svg: CleanHtml, press: () => void): Item<boolean> {
  const el = h('button', `${NAME}-button`).attr({ type: 'button', title: displayText(title) });
  el.attr('aria-label', displayText(title)).child(icon(svg));
  // Preventing the default of mousedown stops the focus from moving to the button, while the click
  // still follows. Without it a press would take the focus out of the sheet.
  el.on('mousedown', (event) => event.preventDefault()).on('click', press);
  return {
    el: el.el,
    // The attribute appears with the first call, so a plain command that is never shown as on or
    // off isn't announced as a toggle.
    show: (isOn) => el.attr('aria-pressed', String(isOn)),
    enable: (isEnabled) => {
      el.el.disabled = !isEnabled;
    },
    // The listeners hang on the element itself and go with it.
    destroy: () => undefined,
  };
}

/** A button with a menu of commands. */
export function menu(title: string, svg: CleanHtml, entries: readonly { title: string; run(): unknown }[]): Item {
  const place = h('span').el;
  // The press does nothing here because the dropdown takes the button as its child.
  const opener = button(title, svg, () => undefined);
  const dropdown = new LmDropdown(place, {
    children: opener.el,
    items: entries.map((entry, index) => ({ key: String(index), label: displayText(entry.title) })),
    // Keys are positions in `entries`, so two entries may have the same title. The result of `run`
    // is dropped, not awaited.
    onClick: ({ key }) => void entries[Number(key)]?.run(),
  });
  return { el: place, show: () => undefined, enable: opener.enable, destroy: () => dropdown.destroy() };
}

export interface ChoiceEntry {
  name: string;
  value: string;
}

interface ChoiceOptions {
  title: string;
  /** Stands before the control. Without one the title is only read out. */
  label?: boolean;
  width: number;
  entries: readonly ChoiceEntry[];
  choose(value: string): void;
}

export interface Choice extends Item<string | undefined> {
  offer(entries: readonly ChoiceEntry[]): void;
}

export function choice({ title, label, width, entries, choose }: ChoiceOptions): Choice {
  const place = h('span', `${NAME}-choice`).el;
  if (label) place.append(h('span').innerText(displayText(title)).el);
  const optionsOf = (given: readonly ChoiceEntry[]) => given.map(({ name, value }) => ({ label: name, value }));
  // `shown` is what the toolbar last told, not what the author last picked. `offered` is the list
  // now in the select.
  let shown: string | undefined;
  let offered = entries;
  const select = new LmSelect<string>(place, {
    options: optionsOf(entries),
    label: displayText(title),
    size: 'small',
    style: { width: `${width}px` },
    styles: { popup: { minWidth: `${width}px` } },
    onChange: (value) => {
      // What was only a command shows nothing of itself.
      select.setValue(shown);
      // With "a" shown and "b" picked, the select first goes back to "a" and then `choose("b")`
      // runs; "b" stays visible only once the toolbar calls `show("b")`. A cleared select is put
      // back too, but chooses nothing.
      if (value !== undefined) choose(value);
    },
  });
  return {
    el: place,
    show: (value) => {
      shown = value;
      select.setValue(value);
    },
    offer: (next) => {
      // Lists are compared by identity, which spares rebuilding the options when the same one is
      // offered again. A list changed in place goes unnoticed, so a changed offer must be a new
      // array.
      if (next === offered) return;
      offered = next;
      select.setOptions(optionsOf(next));
    },
    enable: (isEnabled) => select.setDisabled(!isEnabled),
    destroy: () => select.destroy(),
  };
}

/** The icon wears the colour that was chosen last. Whoever chooses one by keyboard goes on in the panel. */
export function colour(
  title: string,
  svg: CleanHtml,
  first: string,
  choose: (colour: string, isByKeyboard: boolean) => void,
): Item {
  const place = h('span').el;
  const opener = button(title, svg, () => undefined);
  // The colour reaches the icon through a custom property, which the style sheet has to read.
  const wear = (css: string) => opener.el.style.setProperty('--chosen', css);
  opener.el.classList.add(`${NAME}-colour`);
  wear(first);
  const picker = new LmColorPicker(place, {
    value: first,
    label: displayText(title),
    children: opener.el,
    onChange: (_, css) => {
      wear(css);
      // A mouse press on the opener doesn't take the focus, so focus inside `place` is taken as a
      // sign of the keyboard.
      choose(css, holds(place, document.activeElement));
    },
  });
  return { el: place, show: () => undefined, enable: opener.enable, destroy: () => picker.destroy() };
}

/**
 * Each mode must also have its strokes in `BORDER_LINES`. The order here is the order of the
 * buttons.
 */
const MODES = [
  ['all', '所有框线'],
  ['inside', '内部框线'],
  ['horizontal', '内部横线'],
  ['vertical', '内部竖线'],
  ['outside', '外侧框线'],
  ['left', '左框线'],
  ['top', '上框线'],
  ['right', '右框线'],
  ['bottom', '下框线'],
  ['none', '无框线'],
] as const;

/** Ten places for lines, in one colour and style. Colour and style are chosen first and tell nothing by themselves. */
export function borders(choose: (border: BorderChoice) => void): Item {
  const open = button('边框', ICONS.borders, () => undefined);
  // Shared by the two pickers, which write to it, and the ten buttons, which read it when pressed.
  // It outlives the popover being hidden, so the next border starts from the same line.
  const line: Pick<BorderChoice, 'style' | 'color'> = { style: 'thin', color: '#000000' };
  const palette = h('div', `${NAME}-borders`).el;
  const place = h('div', `${NAME}-borders-places`).el;
  for (const [mode, title] of MODES) {
    // `popover` is declared further down, which works because this runs only on a click. The
    // spread hands out a copy, so a later change of colour or style can't alter a border already
    // chosen.
    const draw = () => {
      choose({ ...line, mode });
      popover.hide();
    };
    place.append(button(title, borderIcon(mode), draw).el);
  }
  const look = h('div', `${NAME}-borders-look`).el;
  const picker = new LmColorPicker(look, {
    value: line.color,
    label: displayText('线条颜色'),
    onChange: (_, css) => {
      line.color = css;
    },
  });
  const style = new LmSelect<string>(look, {
    label: displayText('线条样式'),
    options: border_style.map(({ name, value }) => ({ label: name, value })),
    value: line.style,
    size: 'small',
    onChange: (value) => {
      // A cleared select falls back to thin, so that a border has a style in any case.
      line.style = (value ?? 'thin') as BorderChoice['style'];
    },
  });
  palette.append(place, look);
  const popover = new LmPopover(open.el, { trigger: 'click', placement: 'bottom', showArrow: false, content: palette });
  const destroy = () => {
    // The buttons for the places aren't among these, as they hold nothing to release.
    for (const widget of [popover, picker, style]) widget.destroy();
  };
  return { el: open.el, show: () => undefined, enable: open.enable, destroy };
}

export interface ViewChecks {
  rowColHeader: boolean;
  printImg: boolean;
  gridLine: boolean;
  printLine: boolean;
}

const CHECKS: readonly [keyof ViewChecks, string][] = [
  ['rowColHeader', '行号列标'],
  ['printImg', '打印参考图'],
  ['gridLine', '网格线'],
  ['printLine', '打印辅助线'],
];

/** What the author sees around and behind the cells. */
export function viewChecks(view: ViewChecks, change: (view: ViewChecks) => void): Item {
  const el = h('span', `${NAME}-checks`).el;
  // Starts as the given view and gathers the changes. With all off, ticking `gridLine` and then
  // `printLine` reports both as on the second time; built from `view` alone, the second report
  // would lose the first tick.
  let shown = view;
  const boxes = CHECKS.map(
    ([key, title]) =>
      new LmCheckbox(el, {
        children: displayText(title),
        checked: view[key],
        onChange: (isOn) => {
          shown = { ...shown, [key]: isOn };
          change(shown);
        },
      }),
  );
  const destroy = () => {
    for (const box of boxes) box.destroy();
  };
  // The boxes follow neither the selected cell nor the enabled state of the toolbar.
  return { el, show: () => undefined, enable: () => undefined, destroy };
}
