/*
 * Renders the watermark in a browser page to check its text and that clicks reach the button
 * beneath, and checks which settings turn it off.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { auth } from '../../core/auth';
import { show } from '../testUi';
import { NWatermark } from './NWatermark';
import { formatWatermarkConfig } from './watermarkConfig';

test('a watermark names its reader and takes no clicks', async () => {
  // The name holds markup and `$&`, which a plain string replacement would read as the matched
  // text. Both have to appear literally.
  auth.set({ userProfile: { realname: '<b>林$&清', mobile: '1380' } });
  const clicked: string[] = [];
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the places for name and number of the reader
  const watermark = { enabled: true, watermark_type: 0, content: '${realName} ${phone}' };
  show(
    <div style={{ position: 'relative' }}>
      <button type="button" onClick={() => clicked.push('button')}>
        导出
      </button>
      <NWatermark config={formatWatermarkConfig(watermark)} />
    </div>,
  );
  // Polled, because an effect draws the layer after the render.
  await expect.poll(() => document.querySelector('pattern text')?.textContent).toBe('<b>林$&清 1380');
  await page.getByRole('button', { name: '导出' }).click();
  expect(clicked).toEqual(['button']);
});

// Content alone is not enough: a missing `enabled` counts as off.
test.each([undefined, {}, { enabled: false, content: '内部' }])('%j draws nothing', (watermark) => {
  expect(formatWatermarkConfig(watermark)).toEqual({ watermarkEnabled: false });
});
