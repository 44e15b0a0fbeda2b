/*
 * Renders the preview and the picture cell into a real document, because computed colours and
 * repeated renders can't be judged from the code's return values.
 */
import { Profiler } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { untilSteady } from '../../../../e2e/kit/quiet';
import { ThemeProvider } from '../../core/theme';
import { show } from '../testUi';
import { AttachmentCell } from './AttachmentCell';
import { ImagePreview } from './ImagePreview';

test('the buttons around an enlarged picture can be seen in the dark', async () => {
  // Set before the first render, and removed at the end so that later tests don't inherit it.
  localStorage.setItem('theme_dark', 'true');
  const images = [{ url: 'data:,', name: '发票.png', type: 'image/png', isImage: true }];
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <ThemeProvider>
      <ImagePreview images={images} current={0} onChange={() => {}} />
    </ThemeProvider>,
  );
  // `render` returns before the elements exist, so the test polls for them.
  await expect.poll(() => document.querySelector('.ant-image-preview-close')).not.toBeNull();
  for (const part of ['close', 'actions-action', 'footer']) {
    const { color } = getComputedStyle(document.querySelector(`.ant-image-preview-${part}`)!);
    expect(color, part).toMatch(/^rgba?\(255, 255, 255/);
  }
  root.unmount();
  localStorage.removeItem('theme_dark');
});

// The cell sets state from a ref that runs again on each render, so a value that kept changing
// would render without end. The profiler's calls count those renders.
test('a cell with pictures comes to rest, so that the page can draw what else there is', async () => {
  const drawn = vi.fn();
  show(
    <Profiler id="cell" onRender={drawn}>
      <AttachmentCell mode="image" value={[{ url: 'data:,', name: '发票.png' }]} />
    </Profiler>,
  );
  await expect.poll(() => document.querySelector('.yqt-attachments img')).not.toBeNull();
  await untilSteady(() => drawn.mock.calls.length);
});
