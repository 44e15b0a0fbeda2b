/*
 * Checks in a real page what OK, cancel, the mask, Escape and Tab do to a dialog, and what
 * opening, closing and destroying leave behind. Open dialogs share one stack for the keys and one
 * lock on the page's scrolling, so the tests destroy what they open; a dialog left over would take
 * the keys of the next test. Buttons are found by their text, and the answers of onOk are held
 * back in arrays so that a test can settle them at a chosen moment.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { BasicModal } from '../report/BasicModal';
import { LmModal, type ModalOptions } from './LmModal';

const button = (modal: LmModal, text: string) =>
  [...modal.nativeElement.querySelectorAll('button')].find((element) => element.textContent === text)!;

/**
 * False as soon as closing begins: the class goes at once, while the element stays in the page
 * until the fade is over.
 */
const isOpen = (modal: LmModal) => modal.nativeElement.matches('.lm-modal-open') && modal.nativeElement.isConnected;

function open(options: ModalOptions = {}): LmModal {
  return new LmModal({ title: 'Title', content: 'text', open: true, ...options });
}

// Only `false` itself keeps the dialog open. The 0 is there because it is falsy too, and must
// close.
test.each<[string, ModalOptions['onOk'], boolean]>([
  ['no function', null, false],
  ['nothing', () => undefined, false],
  ['false', () => false, true],
  ['0', () => 0, false],
])('OK with a function that answers %s', async (_case, onOk, staysOpen) => {
  const modal = open({ onOk });
  await userEvent.click(button(modal, '确定'));
  expect(isOpen(modal)).toBe(staysOpen);
  modal.destroy();
});

test('a pending promise blocks a second OK, a rejected one keeps the dialog open', async () => {
  // One entry for each call of onOk: index 0 is the press that is refused, index 1 the one after
  // it.
  const answers: { resolve(): void; reject(reason: Error): void }[] = [];
  const onOk = vi.fn(() => new Promise<void>((resolve, reject) => answers.push({ resolve, reject })));
  const modal = open({ onOk });
  await userEvent.click(button(modal, '确定'));
  // Comes while the first promise is pending, so it must not reach onOk.
  button(modal, '确定').click();
  expect(onOk).toHaveBeenCalledOnce();
  expect(modal.bodyElement.inert).toBe(true); // what is typed now would go with it
  answers[0]!.reject(new Error('refused'));
  await expect.poll(() => modal.nativeElement.querySelector('.lm-btn-loading')).toBeNull();
  expect([isOpen(modal), modal.bodyElement.inert]).toEqual([true, false]);

  button(modal, '确定').click();
  answers[1]!.resolve();
  await expect.poll(() => isOpen(modal)).toBe(false);
  modal.destroy();
});

test('a second press on OK while the dialog fades does nothing', async () => {
  const onOk = vi.fn();
  const modal = LmModal.confirm({ title: 'Delete it?', onOk });
  // A confirm box puts the focus on OK, so the first Enter presses it and starts the closing. The
  // second arrives during the fade, when the button is still in the page.
  await userEvent.keyboard('{Enter}{Enter}');
  expect(onOk).toHaveBeenCalledOnce();
  modal.destroy();
});

test('a dialog that was cancelled while it waited can be used again, and no late answer disturbs it', async () => {
  const answers: (() => void)[] = [];
  const modal = open({ onOk: () => new Promise<void>((resolve) => answers.push(resolve)) });
  await userEvent.click(button(modal, '确定'));
  await userEvent.click(button(modal, '取消'));
  modal.open();
  await userEvent.click(button(modal, '确定'));
  // Belongs to the round that was cancelled. The dialog now waits for the second promise, so this
  // answer must neither close it nor end its loading state.
  answers[0]!();
  // Gives the handlers of the first promise their turn before the check; without it the test would
  // pass whatever they do.
  await Promise.resolve();
  expect([isOpen(modal), modal.nativeElement.querySelector('.lm-btn-loading')]).toEqual([true, expect.anything()]);
  answers[1]!();
  await expect.poll(() => isOpen(modal)).toBe(false);
  modal.destroy();
});

test('a dialog opened again while it closes stays', () => {
  // Set before the dialog opens, so that its timers are fake from the start and runAllTimers()
  // would run a removal that open() had failed to cancel.
  vi.useFakeTimers();
  const afterClose = vi.fn();
  const modal = open({ afterClose });
  modal.close();
  modal.open();
  vi.runAllTimers();
  expect(isOpen(modal)).toBe(true);
  expect(afterClose).not.toHaveBeenCalled();
  modal.destroy();
  vi.useRealTimers();
});

test('the page scrolls again when the last dialog has closed, and nothing is left of one destroyed after closing', async () => {
  await expectNoLeaks(async () => {
    const first = open();
    // Destroys the dialog from within its own closing step, which goes on after this call.
    const afterClose = vi.fn(() => second.destroy());
    const second = open({ afterClose });
    second.close();
    // The first dialog is still open, and keeps the lock on scrolling.
    expect(document.body.style.overflow).toBe('hidden');
    await vi.waitFor(() => expect(afterClose).toHaveBeenCalled());
    first.destroy();
    expect(document.body.style.overflow).toBe('');
  });
});

test('Escape cancels the dialog on top only, and the focus returns to where it was', async () => {
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  const onCancel = vi.fn();
  // Opened while the field has the focus, and the next one while this dialog has it. Each Escape
  // therefore hands the focus back one step: to this dialog, then to the field.
  const below = open({ onCancel });
  const above = open();
  await userEvent.keyboard('{Escape}');
  expect([isOpen(above), isOpen(below)]).toEqual([false, true]);
  await userEvent.keyboard('{Escape}');
  // Once only: the first Escape went to the dialog above and must not have reached this one.
  expect(onCancel).toHaveBeenCalledOnce();
  expect(document.activeElement).toBe(field);
  for (const modal of [above, below]) modal.destroy();
  field.remove();
});

test('Escape goes to one dialog alone, whether that can be cancelled or not, also where others are the page’s own', async () => {
  const onKey = vi.fn();
  // The window comes after the document on an event's way up, so this counts the Escapes that the
  // dialogs let through.
  window.addEventListener('keydown', onKey);
  // With no cross, no footer and a mask that ignores presses, the user has no way to cancel, so
  // Escape has none either.
  const fixed = open({ closable: false, footer: null, maskClosable: false });
  await userEvent.keyboard('{Escape}');
  expect(isOpen(fixed)).toBe(true);
  fixed.destroy();

  const modal = open();
  // Stands for something of the page's own above the dialog. With the focus there, Escape is not
  // the dialog's: it stays open and the window counts 1.
  const above = document.createElement('input');
  document.body.append(above);
  above.focus();
  await userEvent.keyboard('{Escape}');
  expect([isOpen(modal), onKey.mock.calls.length]).toEqual([true, 1]);
  modal.nativeElement.querySelector<HTMLElement>('[role=dialog]')!.focus();
  await userEvent.keyboard('{Escape}');
  // Still 1: with the focus back inside, the dialog takes the key for itself and closes.
  expect([isOpen(modal), onKey.mock.calls.length]).toEqual([false, 1]);
  window.removeEventListener('keydown', onKey);
  above.remove();
  modal.destroy();
});

test('Tab goes round within the dialog', async () => {
  const modal = open();
  const places: (string | null | undefined)[] = [];
  // Opening puts the focus on the dialog element, so the first Tab reaches the cross. The fourth
  // leaves OK, the last button, and comes round to the cross again.
  for (let step = 0; step < 4; step++) {
    await userEvent.tab();
    places.push(document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent);
  }
  expect(places).toEqual(['关闭', '取消', '确定', '关闭']);
  modal.destroy();
});

test('a press on the mask cancels where that is allowed', async () => {
  const modal = open({ maskClosable: false });
  const mask = () => modal.nativeElement.querySelector<HTMLElement>('.lm-modal-mask')!;
  mask().click();
  expect(isOpen(modal)).toBe(true);
  // The option is read at each press, so a change counts for a dialog that is already open.
  modal.options.maskClosable = true;
  mask().click();
  expect(isOpen(modal)).toBe(false);
  modal.destroy();
});

test('a confirm box asks with an icon, and a warning can only be acknowledged', () => {
  // The tags in the title must appear as text and not become elements.
  const ask = LmModal.confirm({ title: 'Delete <b>it</b>?', content: 'For good', className: 'mine' });
  expect(ask._modalEl!.matches('.lm-modal-confirm.mine[style*="width: 416px"]')).toBe(true);
  expect(ask.bodyElement.querySelector('.lm-modal-confirm-title')!.textContent).toBe('Delete <b>it</b>?');
  expect(ask.bodyElement.querySelector('.lm-modal-confirm-icon-confirm svg')).not.toBeNull();
  expect(document.activeElement!.textContent).toBe('确定');
  ask.destroy();

  const warning = LmModal.warning({ title: 'Wrong version' });
  expect(warning.footerElement!.textContent).toBe('确定');
  warning.destroy();
});

test('the report dialog has its elements before it opens, and closes whatever OK answers', () => {
  // Here `false` from onOk does not hold the dialog open, unlike with LmModal itself.
  const modal = new BasicModal({ title: '设置', content: 'text', onOk: () => false });
  // The element must be the same one after opening, or the class would be lost.
  modal.titleElement.classList.add('mine');
  modal.open();
  expect(modal.nativeElement.querySelector('.lm-modal-title.mine')!.textContent).toBe('设置');
  (modal.footerElement!.lastElementChild as HTMLElement).click();
  expect(modal.nativeElement.matches('.lm-modal-open')).toBe(false);
  modal.destroy();
});
