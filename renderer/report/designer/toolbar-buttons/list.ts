import type { SheetToolbarButton } from '../../../contracts/sheet';
import { ButtonType, isShown } from '../../output/toolbar/buttons';

/** The buttons above a report: their order, and which of them show. */

type Buttons = readonly SheetToolbarButton[];

/** Older buttons have no name of their own: their place tells them apart. */
export const keyOf = (button: SheetToolbarButton, place: number): string => String(button.id || `place ${place}`);

const looksEmpty = ({ showIcon = true, showText = true }: SheetToolbarButton) => !showIcon && !showText;

/** A button that shows neither icon nor text has nothing to show. */
export const withLook = (button: SheetToolbarButton, look: Partial<SheetToolbarButton>): SheetToolbarButton => {
  const next = { ...button, ...look };
  return 'showIcon' in look || 'showText' in look ? { ...next, show: !looksEmpty(next) } : next;
};

/** Switched on again it has at least something to show. */
export const switched = (button: SheetToolbarButton, show: boolean): SheetToolbarButton => ({
  ...button,
  ...(show && looksEmpty(button) && { showIcon: true, showText: true }),
  show,
});

/** Takes one of the shown buttons to another place among them. Those that don't show stay with their neighbours. */
export function moveShown(buttons: Buttons, from: number, to: number): SheetToolbarButton[] {
  const shown = buttons.filter(isShown);
  const [moved, target] = [shown[from], shown[to]];
  if (!moved || !target || moved === target) return [...buttons];
  const others = buttons.filter((button) => button !== moved);
  return others.toSpliced(others.indexOf(target) + Number(to > from), 0, moved);
}

const NUMBER = /_(\d+)$/;

/** A new button behind the others. Its number is higher than any in use. */
export function withCustomButton(buttons: Buttons, label: string): SheetToolbarButton[] {
  const numbers = buttons.map(({ text }) => Number(NUMBER.exec(text ?? '')?.[1] ?? 0));
  const last = Math.max(0, ...buttons.map(({ id }) => Number(id) || 0));
  const button: SheetToolbarButton = {
    ...{ type: ButtonType.Custom, id: Math.max(Date.now(), last + 1) },
    ...{ show: true, showIcon: true, showText: true, icon: 'fa fa-edit', color: '#2c3e50' },
    text: `${label}_${Math.max(0, ...numbers) + 1}`,
    ...{ eventType: 2, reportId: '', customUrl: '', isOpen: 1 },
  };
  return [...buttons, button];
}
