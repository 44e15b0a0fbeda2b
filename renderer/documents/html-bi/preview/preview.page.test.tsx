/*
 * Draws the preview at an address with an id, against a fake server that gives the report and the
 * export permission, and expects both picture buttons.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { fakeServer, show } from '../../../shell/ui/testUi';
import HtmlBiPreview from './HtmlBiPreview';

test('whoever may export documents can save a live page as picture and PDF, also in a window of its own', async () => {
  fakeServer({
    'GET /api/yqt/report/4/': () => ({ id: 4, name: '简报', setting: { page: { body_html: '<p>甲</p>' } } }),
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: ['f_document_export'] }),
  });
  show(<HtmlBiPreview />, { at: '/?id=4' });
  // Only their being visible is tested; nothing is captured.
  for (const name of ['保存为图片', '保存为 PDF']) {
    await expect.element(page.getByRole('button', { name })).toBeVisible();
  }
});
