import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { untilIdle } from '../../../../e2e/kit/quiet';
import { fakeHost, fakeServer, showRoutes } from '../../../shell/ui/testUi';
import FormView from './FormView';

test.each([
  ['input', 0],
  ['employeePicker', 2],
])(
  'behind a public link a form of type %s asks for %s lists of names, and keeps a refusal to itself',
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
    await untilIdle();
    await expect.element(page.getByText('链接已失效')).not.toBeInTheDocument();
  },
);
