/*
 * Mounts the group form alone and then the whole page in a browser, with a fake server that
 * records the calls. Both tests save a draft over a step that holds other values by then, and
 * check which params the PATCH leaves behind. The second also ends the login in between, so the
 * draft has to survive in storage.
 */
import { createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { refreshPermissionSummary } from '../../../shell/core/permissionSummary';
import { runSessionSteps } from '../../../shell/core/session';
import { storage } from '../../../shell/core/storage';
import { closePages, fakeServer, show, showRoutes } from '../../../shell/ui/testUi';
import { GroupForm, type GroupFormHandle } from './GroupForm';
import QuickConfiguration from './index';

test('what was typed in one group takes back nothing that another has saved of the same step', async () => {
  // `a` is not among the group's fields and not in its draft; the save has to send it as the
  // server has it.
  const step = { id: 5, label: 'Step', params: { a: 'saved since', b: 'old' } };
  const calls = fakeServer({
    'GET /api/kr/node/5/': () => step,
    'PATCH /api/kr/node/5/': () => step,
    'POST /api/kr/node/5/verify/': () => ({ state: 1 }),
  });
  const form = createRef<GroupFormHandle>();
  const field = { key: 'b', label: 'B', type: 'str', node_id: 5, description: 'About' };
  const group = { key: 'g', label: 'Group', node_ids: [5], fields: [field] };
  const describe = vi.fn();
  const ignore = () => {};
  // `known` is the value that the typing started from. It equals the step's present `b`, so this
  // draft conflicts with nothing.
  show(
    <GroupForm
      ref={form}
      {...{ group }}
      disabled={false}
      typed={{ params: { '5__b': 'typed' }, known: { '5__b': 'old' } }}
      maySave={async () => true}
      onChange={ignore}
      onResult={ignore}
      describe={describe}
    />,
  );
  await expect.element(page.getByRole('textbox', { name: 'B' })).toHaveTextContent('typed');
  await page.getByText('B', { exact: true }).click();
  expect(describe).toHaveBeenCalledWith(expect.objectContaining({ description: 'About' }));
  expect(await form.current!.save()).toBe(true);
  expect(calls.find(({ method }) => method === 'PATCH')?.body).toMatchObject({
    params: { a: 'saved since', b: 'typed' },
  });
});

test('what was typed when the login ended is there again in its group, without secrets, and asks before it replaces a colleague’s', async () => {
  // Without references the fields are plain inputs, which toHaveValue can read; the test above has
  // to look at the text content instead.
  const widget = { props: { allow_reference: false } };
  const fields = ['password', 'a', 'b'].map((key) => ({
    ...{ key, label: key.toUpperCase(), type: 'str', node_id: 5, widget },
  }));
  // One object stands for the stored step: GET returns it, PATCH writes into it, and the test
  // changes it directly.
  const step = { id: 5, label: 'Step', params: { a: 'one', b: 'two' } as object, input_fields: fields };
  // Both groups show the same fields of the same step, so only the group's key can bring the draft
  // back to the right one.
  const groups = ['First', 'Second'].map((label) => ({ key: label, label, node_ids: [5], fields }));
  const calls = fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: ['m_kr', 'f_kr_flow_edit'] }),
    'GET /api/kr/flow/3/quick_config/': () => ({ flows: [{ id: 3, label: 'Flow' }], node_groups: groups }),
    'GET /api/kr/flow/3/': () => ({ id: 3, nodes: [], enable: false }),
    'GET /api/kr/node/5/': () => step,
    'PATCH /api/kr/node/5/': ({ body }) => Object.assign(step, body),
    'POST /api/kr/node/5/verify/': () => ({ state: 1 }),
  });
  storage.setJSON('user', { id: 7 });
  // The page asks for the edit permission when it renders, so the summary has to be there before
  // it opens.
  await refreshPermissionSummary();
  const open = () => showRoutes([{ path: '/:flow', element: <QuickConfiguration /> }], { at: '/3' });
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  open();
  await page.getByRole('button', { name: 'Second' }).click();
  await field('PASSWORD').fill('Movara-2026');
  await field('A').fill('typed');
  // Plays the end of the login, at which the page's draft is put away.
  await runSessionSteps('expiry');
  expect(JSON.stringify({ ...localStorage })).not.toContain('Movara-2026');
  closePages();

  // A colleague saves in the meantime: `a` now differs from the `one` that the user typed over,
  // and `b` was not touched by the user.
  step.params = { a: 'theirs', b: 'theirs' };
  open();
  await expect.element(page.getByRole('heading', { name: 'Second' })).toBeVisible();
  await expect.element(field('A')).toHaveValue('typed');
  await expect.element(field('B')).toHaveValue('theirs');
  // Ant Design puts a space between the two characters of a short Chinese label, hence the
  // optional one.
  await page.getByRole('button', { name: /完\s?成/ }).click();
  await page.getByRole('button', { name: '覆盖并保存' }).click();
  // The save goes on after the click, so the test polls. Only the typed `a` replaces the
  // colleague's value.
  await expect.poll(() => step.params).toEqual({ a: 'typed', b: 'theirs' });
  expect(calls.filter(({ method }) => method === 'PATCH')).toHaveLength(1);
});
