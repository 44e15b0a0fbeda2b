import { createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { GroupForm, type GroupFormHandle } from './GroupForm';

test('what was typed in one group takes back nothing that another has saved of the same step', async () => {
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
  show(
    <GroupForm
      ref={form}
      {...{ group }}
      disabled={false}
      typed={{ '5__a': 'before', '5__b': 'typed' }}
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
