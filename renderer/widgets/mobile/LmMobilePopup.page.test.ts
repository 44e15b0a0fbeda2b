/*
 * Takes one sheet through confirming, reopening, closing by the mask and destruction, all within a
 * leak check.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { expectNoLeaks } from '../base/leakCheck';
import { LmMobilePopup } from './LmMobilePopup';

test('the sheet confirms or is closed, and is gone a moment later', async () => {
  await expectNoLeaks(async () => {
    const [onConfirm, onClose, afterClose] = [vi.fn(), vi.fn(), vi.fn()];
    const sheet = new LmMobilePopup({ title: '选择日期', onConfirm, onClose, afterClose });
    const press = (suffix: string) => userEvent.click(document.querySelector(`.lm-mobile-popup-${suffix}`)!);
    sheet.contentElement.textContent = 'wheels';
    sheet.show();
    expect(document.querySelector('.lm-mobile-popup')!.textContent).toBe('取消选择日期确定wheels');
    await press('confirm');
    // The clicked button keeps the focus while the sheet fades, so Enter presses it again. This
    // must not confirm twice.
    await userEvent.keyboard('{Enter}');
    expect([onConfirm.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 0]);
    await vi.waitFor(() => expect(afterClose).toHaveBeenCalledOnce());
    expect(document.querySelector('.lm-mobile-popup')).toBeNull();

    sheet.show();
    document.querySelector<HTMLElement>('.lm-mobile-popup-mask')!.click();
    expect([onConfirm.mock.calls.length, onClose.mock.calls.length]).toEqual([1, 1]);
    // The sheet is still fading here, so destroying it has to cancel the pending timer, and a
    // second call must do no harm.
    sheet.destroy();
    sheet.destroy();
  });
});
