/*
 * Edits a list of steps through a count field and a row per step, each with a colour picker and a
 * start. Both ways of editing end in `report`, which replaces the list and then triggers
 * `config_update` with the whole of it. `setValue` takes a list from outside and triggers nothing.
 * Rows are rebuilt by `draw` when the list is set or its length is edited, but not when a single
 * colour or start changes, so the input in use stays in place.
 */
import type { ColourScale, Extent } from '../../../charts/core/options/valueColours';
import { recordsIn } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import type { SchemaItem } from '../contracts';
import { AdaptiveColorSelect } from '../controls/AdaptiveColorSelect';
import { PropertyControl } from '../PropertyControl';
import { cssPrefix, t } from '../toolkit';
import { stepsOf } from './rangeColours';

type Steps = ColourScale['list'];

const NAME = `${cssPrefix}-colourSteps`;
const MOST = 20;

/** Steps of values, each with its colour and where it starts. */
export class ColourSteps extends PropertyControl<Steps> {
  readonly el = h('div', NAME).el;
  override readonly isWide = true;
  private steps: Steps;
  private readonly extent: Extent;
  private readonly count: LmInputNumber;
  private readonly rows = h('div');
  private parts: { destroy(): void }[] = [];

  constructor(item: SchemaItem) {
    const { key = '' } = item;
    const steps = recordsIn(item.default) as unknown as Steps;
    super({ key, default: steps });
    this.steps = steps;
    this.extent = item.extent as Extent;
    this.count = new LmInputNumber(this.el, {
      size: 'small',
      label: t('duanshu'),
      min: 1,
      max: MOST,
      precision: 0,
      value: steps.length,
      onChange: (count) => {
        // An emptied field or a zero changes nothing, so the steps stay until a usable count is
        // there.
        if (count) this.resize(count);
      },
    });
    this.el.append(this.rows.el);
    this.draw();
  }

  getValue(): Steps {
    return this.steps;
  }

  setValue(steps: Steps | undefined): void {
    this.steps = steps ?? [];
    this.count.setValue(this.steps.length);
    this.draw();
  }

  destroy(): void {
    for (const part of this.parts) part.destroy();
    this.count.destroy();
    this.el.remove();
  }

  /** Those that stay keep their colours. All starts divide the range anew. */
  private resize(count: number): void {
    // Added steps repeat the last colour: from a and b to four steps gives a, b, b, b, and over 0
    // to 100 the starts become 0, 25, 50 and 75.
    const last = this.steps.at(-1)?.color ?? '#1677ff';
    const colours = Array.from({ length: count }, (_, place) => this.steps[place]?.color ?? last);
    this.report(stepsOf(colours, this.extent));
    this.draw();
  }

  private draw(): void {
    // `splice(0)` empties the list as it hands out the old parts, so a later `draw` or `destroy`
    // does not destroy them twice.
    for (const part of this.parts.splice(0)) part.destroy();
    this.rows.el.replaceChildren();
    for (const [place, { color, value }] of this.steps.entries()) {
      const row = h('div', `${NAME}_row`);
      this.rows.child(row);
      // Reads `this.steps` when called, not when drawn, so a new start keeps a colour chosen just
      // before. `with` copies the list, which leaves the one reported earlier unchanged.
      const change = (part: Partial<Steps[0]>) =>
        this.report(this.steps.with(place, { ...this.steps[place]!, ...part }));
      const picker = new AdaptiveColorSelect({ key: 'value', title: t('yanse'), default: color || '#000000' });
      picker.on('config_update', ({ value: chosen }) => change({ color: String(chosen) }));
      row.children(picker.el, h('span').innerText(t('kaishi')));
      const start = new LmInputNumber(row.el, {
        size: 'small',
        label: t('kaishi'),
        value,
        onChange: (next) => change({ value: next ?? 0 }),
      });
      this.parts.push(picker, start);
    }
  }

  private report(steps: Steps): void {
    // Set before the event, so that a listener calling `getValue` gets the new steps.
    this.steps = steps;
    this.trigger('config_update', { key: this.option.key, value: steps });
  }
}
