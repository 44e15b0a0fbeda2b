/*
 * Tests in a browser what a reader behind a public link meets, against a faked host and server
 * whose recorded calls are counted. The form is opened at a hash address with a share_uid, which
 * makes FormView draw the kind that can be sent. The cases follow what is asked of the server,
 * which refusals reach the reader, what is printed and when a record is sent twice.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { untilIdle } from '../../../../e2e/kit/quiet';
import { fakeHost, fakeServer, printedTexts, showRoutes } from '../../../shell/ui/testUi';
import '../../data/linked/register';
import FormView from './FormView';

// The number is how many requests for names are expected: none for plain input, and one for users
// plus one for departments where the widget is a picker.
test.each([
  ['input', 0],
  ['employeePicker', 2],
  ['linkedFormPicker', 2],
])(
  'behind a public link a form of type %s asks for %s lists of names, keeps a refusal to itself, and prints',
  async (widget, lists) => {
    fakeHost({});
    const refused = () => Response.json({ detail: '链接已失效' }, { status: 401 });
    const calls = fakeServer({
      'GET /api/yqt/form/7/': () => ({
        id: 7,
        name: '报名',
        config: { type: 'object', properties: { who: { type: 'string', title: '姓名', widget } } },
      }),
      'GET /api/yqt/user/simple_list/': refused,
      'GET /api/yqt/department/full_tree/': refused,
    });
    showRoutes([{ path: '*', element: <FormView id={7} isPage /> }], { at: '/share?share_uid=abc', byHash: true });
    await expect.element(page.getByRole('button', { name: '提交' })).toBeVisible();
    const asked = () => calls.filter(({ path }) => /simple_list|full_tree/.test(path)).length;
    await expect.poll(asked).toBe(lists);
    // That a message is absent proves something only after the refused requests have been dealt
    // with, so the test waits first.
    await untilIdle();
    await expect.element(page.getByText('链接已失效')).not.toBeInTheDocument();
    const printed = printedTexts();
    await page.getByRole('button', { name: '打印' }).click();
    // The config has no title, so the print begins with the form's name.
    await expect.poll(() => printed[0]).toMatch(/^报名/);
  },
);

/**
 * The answers are spread last, so a test can add routes or replace that of the form itself.
 */
function openShared(properties: object, answers: Parameters<typeof fakeServer>[0]) {
  fakeHost({});
  const config = { type: 'object', properties };
  const calls = fakeServer({ 'GET /api/yqt/form/7/': () => ({ id: 7, name: '报名', config }), ...answers });
  showRoutes([{ path: '*', element: <FormView id={7} isPage /> }], { at: '/share?share_uid=abc', byHash: true });
  return calls;
}

test('a form that was sent without an answer is sent again only if its reader wants that', async () => {
  // Read when a request arrives, so changing it later decides the next answer. A 504 leaves open
  // whether the record was saved.
  let isLost = true;
  const calls = openShared(
    { who: { type: 'string', title: '姓名' } },
    { 'POST /api/yqt/form/7/data/': () => (isLost ? new Response('', { status: 504 }) : { id: 1, data: {} }) },
  );
  const sent = () => calls.filter(({ method }) => method === 'POST').length;
  // Exact, or the name would also match the button that confirms sending again.
  const send = page.getByRole('button', { name: '提交', exact: true });
  await page.getByLabelText('姓名').fill('李雷');
  await send.click();
  await expect.poll(sent).toBe(1);
  // The server would accept from here on. If the count is still 1 after cancelling, it was the
  // question that held the record back.
  isLost = false;
  await send.click();
  // The pattern allows a space, as antd puts one between the two characters of a short Chinese
  // label.
  await page.getByRole('button', { name: /取\s?消/ }).click();
  await expect.element(page.getByLabelText('姓名')).toHaveValue('李雷');
  expect(sent()).toBe(1);
  await send.click();
  await page.getByRole('button', { name: '再次提交' }).click();
  await expect.poll(sent).toBe(2);
  await expect.element(page.getByText('李雷')).not.toBeInTheDocument();
});

test('whoever may not see the records of another form hears that, and not that his link is over', async () => {
  const props = { linkedForm: { formId: 8, displayField: 'name' } };
  // The text of the refusal speaks of the link. The reader should see the message about the
  // records instead, so both are checked, the absent one after everything is idle.
  const refused = () => Response.json({ detail: '链接已失效' }, { status: 401 });
  openShared(
    { customer: { type: 'string', title: '客户', widget: 'linkedFormPicker', props } },
    { 'GET /api/yqt/form/8/': refused, 'GET /api/yqt/form/8/data/': refused },
  );
  await page.getByRole('button', { name: /客户|关联/ }).click();
  await expect.element(page.getByText(/公开链接不能查看/)).toBeVisible();
  await untilIdle();
  await expect.element(page.getByText('链接已失效')).not.toBeInTheDocument();
});
