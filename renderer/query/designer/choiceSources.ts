/*
 * Edits where the choices of a query parameter come from: written by hand, layered by cascade, or
 * tied to the values of other parameters. Each field builds its fixed widgets once and returns a
 * function that brings them in line with `draft.param`. Edits go the other way, through
 * `draft.change`, with new arrays and objects instead of changes to the old ones. The two fields
 * with rows remember a JSON text of what they have drawn, and build the rows anew only if it
 * differs.
 */
import type { QueryOption, QueryParam } from '../../contracts/query';
import { h } from '../../widgets/base/h';
import { CLOSE_OUTLINED_SVG, icon, lines, PLUS_OUTLINED_SVG } from '../../widgets/base/icons';
import { LmButton } from '../../widgets/button/LmButton';
import { LmSwitch } from '../../widgets/choice/LmSwitch';
import { LmInput } from '../../widgets/input/LmInput';
import { LmSelect } from '../../widgets/select/LmSelect';
import { t } from '../texts';
import type { Entry, Field } from './fields';
import { layersFor, NO_CASCADE } from './links';

/** A dataset that can give choices. */
export interface Sheet extends Entry {
  oname?: string;
  columns?: readonly Entry[];
  params?: readonly Entry[];
}

const MINUS_SVG = lines('M3 8h10');

/** The choices that the author writes: what readers see, and what is submitted. */
export const fixedChoices: Field = (place, draft) => {
  const body = h('tbody');
  const head = h('tr');
  const add = h('th');
  new LmButton(add.el, {
    shape: 'circle',
    size: 'small',
    type: 'primary',
    icon: icon(PLUS_OUTLINED_SVG),
    onClick() {
      draft.change({ options: [...read(), { name: '', value: '' }] });
      // The focus has to wait for `draft.change`: the new row must have been drawn to be the last
      // one.
      body.el.lastElementChild?.querySelector('input')?.focus();
    },
  }).rootElement.ariaLabel = t('tianjia');
  head.children(h('th').innerText(t('xianshizhi')), h('th').innerText(t('shijizhi')), add);
  place.append(h('table', 'lmparams-choices').children(h('thead').child(head), body).el);

  const read = (): QueryOption[] => draft.param.options ?? [];
  /** The options as the fields show them: while somebody types, these stay. */
  let shown = '';
  const write = (place: number, change: Partial<QueryOption>) => {
    const options = read().map((option, at) => (at === place ? { ...option, ...change } : option));
    // Noted before `draft.change`, so that the redraw finds the same text and leaves the rows
    // alone. Otherwise each typed letter would replace the very input that is being typed in, and
    // the focus would be lost.
    shown = JSON.stringify(options);
    draft.change({ options });
  };
  const field = (row: HTMLElement, text: unknown, change: (text: string) => void) => {
    const cell = h('td');
    row.append(cell.el);
    return new LmInput(cell.el, { size: 'small', value: String(text ?? ''), onInput: change });
  };
  return () => {
    // The first call draws even without options: `[]` as JSON isn't the empty text that `shown`
    // starts with.
    const options = read();
    const state = JSON.stringify(options);
    if (state === shown) return;
    shown = state;
    body.el.replaceChildren(
      ...options.map(({ name, value }, at) => {
        const row = h('tr');
        field(row.el, name, (text) => write(at, { name: text }));
        field(row.el, value, (text) => write(at, { value: text }));
        const cell = h('td');
        // The position stays right because adding and removing don't touch `shown`, so the rows
        // are built anew with new positions. Typing keeps the rows, but also their number and
        // order.
        const remove = () => draft.change({ options: read().filter((_option, other) => other !== at) });
        new LmButton(cell.el, { shape: 'circle', size: 'small', danger: true, icon: icon(MINUS_SVG), onClick: remove });
        return row.child(cell).el;
      }),
    );
  };
};

/** The layer of a parameter among those that take their choices from the same dataset. */
export const cascade =
  (all: () => readonly QueryParam[]): Field =>
  (place, draft) => {
    const read = () => draft.param.cascadeOption ?? NO_CASCADE;
    const toggle = new LmSwitch(place, {
      size: 'small',
      onChange: (open) => draft.change({ cascadeOption: { ...read(), open } }),
    });
    const box = h('div', 'lmparams-layer');
    place.append(box.el);
    // Clearing the select gives `undefined`, which is stored as an empty text; the spread keeps
    // `open` as it was.
    const onChange = (value?: number) => draft.change({ cascadeOption: { ...read(), NumberLayers: value ?? '' } });
    const layer = draft.own(new LmSelect<number>(box.el, { placeholder: t('qingxuanze'), allowClear: true, onChange }));
    return () => {
      const { open, NumberLayers } = read();
      toggle.setChecked(open);
      box.is_show(open);
      // Worked out at each redraw, since the layers on offer depend on the other parameters, which
      // may have changed.
      layer.setOptions(layersFor(draft.param, all()).map((value) => ({ value, label: t('dijiceng', { value }) })));
      // The empty text becomes 0 and then `undefined`, so nothing is selected; a stored '2'
      // selects layer 2.
      layer.setValue(Number(NumberLayers) || undefined);
    };
  };

type Pair = { sheetParamsValue: string; paramsValue: string };

/** The parameters of the dataset that take the values of other parameters of the query. */
export const association =
  (sheetParams: () => readonly Entry[], all: () => readonly QueryParam[]): Field =>
  (place, draft) => {
    const read = () => draft.param.associationParamsOption ?? { open: false, assParams: [] };
    const pairs = (): Pair[] => read().assParams ?? [];
    const write = (assParams: Pair[]) => draft.change({ associationParamsOption: { ...read(), assParams } });
    const toggle = new LmSwitch(place, {
      size: 'small',
      // Takes the pairs along, so that switching off and on again brings them back.
      onChange: (open) => draft.change({ associationParamsOption: { open, assParams: pairs() } }),
    });
    const list = h('div', 'lmparams-pairs');
    const box = h('div', 'lmparams-association');
    new LmButton(box.el, {
      type: 'link',
      size: 'small',
      children: `+ ${t('tianjia')}`,
      onClick: () => write([...pairs(), { sheetParamsValue: '', paramsValue: '' }]),
    });
    place.append(box.child(list).el);

    const select = (
      row: HTMLElement,
      label: string,
      names: readonly string[],
      value: string,
      choose: (name: string) => void,
    ) =>
      new LmSelect<string>(row, {
        label,
        placeholder: label,
        options: names.map((name) => ({ label: name, value: name })),
        value: value || undefined,
        onChange: (name) => choose(name ?? ''),
      });
    // Unlike the written choices, `write` doesn't update this, so each edit of a pair builds the
    // rows anew. That costs no typed text, as the rows hold only selects and a button.
    let drawn = '';
    const built: { destroy(): void }[] = [];
    const clear = () => {
      // `splice(0)` empties the array while handing out its widgets, so none is destroyed twice if
      // `clear` is called again.
      for (const widget of built.splice(0)) widget.destroy();
    };
    // The selects change with the rows, so the draft is given the clearing function once instead
    // of each select.
    draft.own({ destroy: clear });
    return () => {
      const { open } = read();
      toggle.setChecked(open);
      box.is_show(open);
      const own = sheetParams().map(({ name }) => name);
      // A parameter can't take its value from itself. It is left out by id, because its name may
      // be changing in the draft.
      const others = all().flatMap(({ id, name }) => (id === draft.param.id ? [] : name));
      // Holds all that the rows show, the names on offer included: if another parameter is
      // renamed, the lists are rebuilt though the pairs are the same. `open` isn't part of it, as
      // it only shows or hides the box.
      const state = JSON.stringify([draft.param.id, pairs(), own, others]);
      if (state === drawn) return;
      drawn = state;
      // The old selects go before their rows are replaced, and before `built` takes in the new
      // ones.
      clear();
      list.el.replaceChildren(
        ...pairs().map((pair, at) => {
          const row = h('div', 'lmparams-pair');
          // The inner `place` is a position among the pairs, not the element that the field is
          // built in.
          const change = (part: Partial<Pair>) =>
            write(pairs().map((other, place) => (place === at ? { ...other, ...part } : other)));
          const { sheetParamsValue, paramsValue } = pair;
          const chooseOwn = (name: string) => change({ sheetParamsValue: name });
          const chooseOther = (name: string) => change({ paramsValue: name });
          built.push(select(row.el, t('shujujicanshu'), own, sheetParamsValue, chooseOwn));
          row.child(h('span').innerText('='));
          built.push(select(row.el, t('chaxuncanshu'), others, paramsValue, chooseOther));
          const remove = () => write(pairs().filter((_pair, place) => place !== at));
          new LmButton(row.el, {
            type: 'text',
            size: 'small',
            icon: icon(CLOSE_OUTLINED_SVG),
            onClick: remove,
          }).rootElement.ariaLabel = t('shanchu');
          return row.el;
        }),
      );
    };
  };
