/*
 * Plays through the account dialog and the account selector in a browser page, against fake server
 * handlers that read and change plain objects of the test. As the handlers look at these objects
 * when they are called, a test changes the server's state in mid-dialog by a mere assignment. The
 * outcome is read from the recorded requests, from a list of events whose order counts, or from
 * the page itself. Later results are awaited by polling, not by sleeping for a fixed time.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { FieldSchema } from '../../../contracts/flow';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { AccountDialog } from './AccountDialog';
import { AccountSelect } from './AccountSelect';

test('a new name of an account leaves the login that a colleague has mended, and who changes the same is asked', async () => {
  const login = { user: 'old@example.com', password: '********', verify_certificate: false };
  const stored = { id: 4, api: 'mail@1.0', label: '通知邮箱', params: login, meta: {} };
  const fields: FieldSchema[] = [
    { key: 'user', label: '邮箱地址', type: 'str', required: true },
    { key: 'password', label: '授权码', type: 'password', required: true },
    { key: 'verify_certificate', label: '校验证书', type: 'bool', default: true },
    { key: 'port', label: '端口', type: 'str', default: '465' }, // the form fills in what the account lacks
  ];
  const calls = fakeServer({
    'GET /api/kr/auth/': () => ({ results: [stored] }),
    'POST /api/kr/auth/fields/': () => ({ fields, params: stored.params }),
    'PATCH /api/kr/auth/4/': ({ body }) => Object.assign(stored, body),
  });
  const sent = () => calls.filter(({ method }) => method === 'PATCH').map(({ body }) => body);
  const onClose = vi.fn();
  const app = { key: 'mail@1.0', label: '企业邮箱' };
  // The dialog gets a copy because PATCH writes into `stored`: with one shared object, what the
  // dialog knows would change along with the server.
  const account = structuredClone(stored);
  show(<AccountDialog open {...{ app, account, onClose }} authorise={async () => {}} onSaved={() => {}} />);
  // Ant Design puts a space between the two Chinese characters of a button, and its loading icon
  // adds "loading" to the accessible name; the pattern allows for both.
  const save = page.getByRole('button', { name: /^(loading )?保\s?存$/ });
  const textbox = (name: string) => page.getByRole('textbox', { name });

  await textbox('账户名称').fill('公告邮箱');
  // Changes the server only, while the dialog still knows the old user. The spread leaves `login`
  // intact for the expected value at the end.
  stored.params = { ...login, user: 'new@example.com' };
  await save.click();
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
  // Neither the old user nor the port 465 that the form filled in may count as a change of the
  // login, or the colleague's address would be overwritten.
  expect(sent()).toEqual([{ label: '公告邮箱' }]);

  await textbox('邮箱地址').fill('own@example.com');
  await save.click();
  await expect.element(page.getByText('修改过：配置')).toBeVisible();
  // Still the one request of the first save: nothing is written before the question is answered.
  expect(sent()).toHaveLength(1);
  await page.getByRole('button', { name: '覆盖并保存' }).click();
  await expect.poll(() => sent()[1]).toEqual({ params: { ...login, user: 'own@example.com', port: '465' } });
});

test('whoever authorises an account again does so with what was just typed', async () => {
  const stored = { id: 4, api: 'crm@1.0', label: '客户系统', params: { client: 'old' }, meta: {} };
  const events: unknown[] = [];
  fakeServer({
    'GET /api/kr/auth/': () => ({ results: [stored] }),
    'POST /api/kr/auth/fields/': () => ({
      fields: [{ key: 'client', label: '应用编号', type: 'str', required: true }],
      params: stored.params,
      auth_type: 'oauth2',
    }),
    'PATCH /api/kr/auth/4/': ({ body }) => {
      events.push(body);
      return Object.assign(stored, body);
    },
  });
  const app = { key: 'crm@1.0', label: '客户系统' };
  // Ids go into the same list as saved bodies and closings, so that one comparison proves their
  // order.
  const authorise = async ({ id }: { id: unknown }) => void events.push(id);
  show(
    <AccountDialog
      open
      {...{ app, authorise }}
      account={structuredClone(stored)}
      onSaved={() => {}}
      onClose={() => events.push('closed')}
    />,
  );
  const client = page.getByRole('textbox', { name: '应用编号' });
  const again = page.getByRole('button', { name: '重新授权' });
  await client.fill('');
  await again.click();
  await expect.element(page.getByText('请填写“应用编号”').first()).toBeVisible();
  await expect.element(client).toHaveFocus();
  expect(events).toEqual([]);
  await client.fill('new');
  await again.click();
  // The new client must be stored before the authorisation starts, or the provider would be asked
  // with the old one.
  await expect.poll(() => events).toEqual([{ params: { client: 'new' } }, 'closed', 4]);
});

test('an authorisation that ends late takes nothing from whoever types the next account meanwhile', async () => {
  const accounts: object[] = [];
  fakeServer({
    'GET /api/kr/auth/': () => ({ results: accounts }),
    'POST /api/kr/auth/fields/': () => ({ fields: [], auth_type: 'oauth2' }),
    'POST /api/kr/auth/': ({ body }) => {
      const account = { id: 8, ...(body as object) };
      accounts.push(account);
      return account;
    },
    'POST /api/kr/auth/oauth_url/': () => ({ url: 'https://crm.example.com/login' }),
    'GET /api/kr/auth/8/verify/': () => ({ valid: true }),
  });
  // A mutable object as the popup: the hook looks at nothing but `closed`, so setting it later
  // ends the authorisation.
  const provider = { closed: false };
  vi.spyOn(window, 'open').mockReturnValue(provider as Window);
  show(<AccountSelect app={{ key: 'crm@1.0', label: '客户系统' }} />);
  const add = page.getByRole('button', { name: '新建账户' });
  const name = page.getByRole('textbox', { name: '账户名称' });
  await add.click();
  await name.fill('第一个');
  await page.getByRole('button', { name: /^保\s?存$/ }).click();
  // The first dialog must be gone, or the second name could be typed into it.
  await expect.element(name).not.toBeInTheDocument();
  await add.click();
  await name.fill('第二个');
  // From here the hook's timer may notice the closing and check account 8, while the second dialog
  // is already open.
  provider.closed = true;
  await expect.element(page.getByText('授权成功')).toBeVisible();
  await expect.element(page.getByText('新建客户系统账户')).toBeVisible();
  await expect.element(name).toHaveValue('第二个');
});
