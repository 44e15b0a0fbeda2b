/*
 * Shows each field of a selector as a radio group, with the groups stacked. Selector calls
 * createGroup once per field and update after each linking, while shareRoom, borrowed from the
 * panel, writes the widths as CSS variables. Each group remembers the names it last showed.
 */
import type { Json } from '../../../../contracts/widget';
import type { ElementWrapper } from '../../../../widgets/base/h';
import { LmRadioGroup } from '../../../../widgets/choice/LmRadioGroup';
import type { Chosen } from './chain';
import { shareRoom } from './PanelSelector';
import { type GroupWidget, Selector } from './Selector';
import { radioSelectorSchema } from './schema';

/** Counted the other way round than those of the panel. */
const FIXED = 1;
const NATURAL = 2;

/** Radio buttons for each field, the fields below each other. */
export class RadioSelector extends Selector {
  protected override readonly form = 'radio';

  definition(): void {
    const size = { width: '360px', height: '120px' };
    this.describe({
      type: 'RadioSelector',
      jsonConfig: radioSelectorSchema,
      ...size,
      indexCount: [0, -1],
      columnCount: [0, -1],
    });
  }

  protected arrange(groups: readonly ElementWrapper[], style: Json): void {
    const method = { [FIXED]: 'fixed', [NATURAL]: 'natural' } as const;
    // A missing setting counts as 3, which the map lacks, so it ends as 'equal'; 1 gives 'fixed'
    // and 2 'natural'.
    shareRoom(groups, style, method[Number(style.methodControl ?? 3) as typeof FIXED] ?? 'equal');
  }

  protected createGroup(place: HTMLElement, label: string, choose: (value: Chosen) => void): GroupWidget {
    const group = new LmRadioGroup<Chosen>(place, { label, onChange: choose });
    let shown = '';
    return {
      update(options, chosen) {
        const names = JSON.stringify(options.map(({ name }) => name));
        // One choice updates every group, so options are set again only when their names differ.
        // The first list always differs, since even an empty one reads "[]".
        if (names !== shown) group.setOptions(options.map(({ name, value }) => ({ label: name, value })) as never);
        shown = names;
        group.setValue(chosen);
      },
      destroy: () => group.destroy(),
    };
  }
}
