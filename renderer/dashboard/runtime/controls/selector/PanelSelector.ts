import type { Json } from '../../../../contracts/widget';
import type { ElementWrapper } from '../../../../widgets/base/h';
import { validLength } from '../base/styles';
import { ChoiceButtons } from '../choice/ChoiceButtons';
import type { Chosen } from './chain';
import { type GroupWidget, Selector } from './Selector';
import { panelSelectorSchema } from './schema';

const EQUAL = 1;
const NATURAL = 2;

/** "100px" of a setting that may be a text of any kind. */
export const itemWidth = (absolute: unknown): string => `${Number.parseFloat(String(absolute)) || 100}px`;

/** Writes to the groups how wide their choices are: the rest of the room in equal parts, a fixed width, or their own. */
export function shareRoom(
  groups: readonly ElementWrapper[],
  { absolute, selectorSpacing }: Json,
  method: 'equal' | 'fixed' | 'natural',
): void {
  const flex = { equal: '1 1 0', fixed: `0 0 ${itemWidth(absolute)}`, natural: '0 0 auto' }[method];
  const gap = validLength(selectorSpacing);
  groups.forEach((group, place) => {
    group.css({
      '--lm-selector-item': flex,
      // Equal parts of too little room would cut the texts: they are scrolled.
      '--lm-selector-item-least': method === 'equal' ? 'max-content' : '0',
      marginBottom: place === groups.length - 1 ? '' : gap,
    });
  });
}

/** Buttons for each field, the fields below each other. */
export class PanelSelector extends Selector {
  protected override readonly form = 'panel';

  definition(): void {
    const size = { width: '360px', height: '320px' };
    this.describe({
      type: 'PanelSelector',
      jsonConfig: panelSelectorSchema,
      ...size,
      indexCount: [0, -1],
      columnCount: [0, -1],
    });
  }

  protected arrange(groups: readonly ElementWrapper[], style: Json): void {
    const method = { [EQUAL]: 'equal', [NATURAL]: 'natural' } as const;
    shareRoom(groups, style, method[Number(style.methodControl) as typeof EQUAL] ?? 'fixed');
  }

  protected createGroup(place: HTMLElement, label: string, choose: (value: Chosen) => void): GroupWidget {
    const buttons = new ChoiceButtons(place, { label, onPress: ({ value }) => choose(value as Chosen) });
    return {
      update: (options, chosen) => buttons.update(options, ({ value }) => value === chosen),
      destroy: () => buttons.destroy(),
    };
  }
}
