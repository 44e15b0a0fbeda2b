/*
 * Runs two editors in a browser page and checks both what the user sees and what the editors hand
 * on. The first test saves and authorises a connection against a fake server whose answers change
 * between clicks. The second types into a credential table held in plain React state. The steps of
 * a test build on one another, so their order matters.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { ConnectionType, ExternalConnection } from '../../../services/externalConnection';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { ApplicationEditor } from './ApplicationEditor';
import { CredentialParameterEditor } from './CredentialParameterEditor';
import type { Credentials } from './credentials';

test('a connection is authorised with what was just typed, and mended until its provider takes it', async () => {
  const type: ConnectionType = {
    ...{ key: 'crm', name: '客户系统', oauth: true },
    config_schema: { properties: { client_id: { type: 'string', title: '应用编号' } } },
    credential_schema: {},
    runtime_options_schema: {},
  };
  const stored: ExternalConnection = {
    ...{ id: 4, name: '客户', connection_type: 'crm', scope: 'org', is_active: true, revision: 2 },
    config: { client_id: 'old' },
  };
  // The handlers read both flags when a request arrives, so the same button meets a refused save,
  // then a refused start, then success.
  let isRefused = true;
  let hasProvider = false;
  const calls = fakeServer({
    'GET /external-connections/4/': () => stored,
    'PATCH /external-connections/4/': ({ body }) => {
      if (isRefused) return Response.json({ detail: '应用编号无效' }, { status: 400 });
      // Merges the accepted draft into the record, so the check of `stored.config` at the end
      // shows what the last save carried.
      return Object.assign(stored, body);
    },
    'POST /external-connections/4/oauth/start/': () =>
      hasProvider
        ? { authorize_url: 'https://crm.example.com/login' }
        : Response.json({ detail: '应用不存在' }, { status: 400 }),
  });
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const onClose = vi.fn();
  // The editor gets a clone because the PATCH handler changes `stored` in place, which would
  // otherwise alter the record being edited.
  show(
    <ApplicationEditor
      open
      scope="org"
      type={type}
      editing={structuredClone(stored)}
      onSaved={() => {}}
      onClose={onClose}
    />,
  );
  const client = page.getByRole('textbox', { name: '应用编号' });
  await client.fill('mistyped');
  const authorise = page.getByRole('button', { name: /去授权$/ });
  await authorise.click();
  await expect.poll(() => calls.filter(({ method }) => method === 'PATCH')).toHaveLength(1);
  await expect.element(page.getByText('应用编号无效')).toBeVisible();
  expect(open).not.toHaveBeenCalled();
  isRefused = false;
  await authorise.click();
  await expect.element(page.getByText('应用不存在')).toBeVisible();
  hasProvider = true;
  await client.fill('new');
  await authorise.click();
  await expect.poll(() => onClose.mock.calls).toHaveLength(1);
  expect(stored.config).toEqual({ client_id: 'new' });
  // The first recorded call already has the provider's address, so neither failed attempt opened a
  // window.
  expect(open.mock.calls[0]?.[0]).toBe('https://crm.example.com/login');
});

test('typing the name of a credential leaves the values of the others alone', async () => {
  const row = (key: string) => ({ key, label: key, type: 'password' as const, required: false, secret: true });
  let current: Credentials = {
    fields: [row('app_secret'), row('old')],
    values: { app_secret: '********', old: 'typed' },
  };
  function Editor() {
    const [credentials, change] = useState(current);
    current = credentials;
    return <CredentialParameterEditor credentials={credentials} managed={[]} onChange={change} />;
  }
  show(<Editor />);
  const second = page.getByRole('textbox', { name: '参数名' }).nth(1);
  await userEvent.fill(second, '');
  // On its way to `app_secret_2` the text is for a moment exactly `app_secret`, the key of the
  // other row. Were each keystroke passed to `updateField`, `typed` would be lost there, because a
  // value already under the new key wins.
  await userEvent.type(second, 'app_secret_2');
  await userEvent.tab();
  expect(current.values).toEqual({ app_secret: '********', app_secret_2: 'typed' });
  // A finished name that is already taken is turned down: the message appears and the row returns
  // to its last accepted key.
  await userEvent.fill(second, 'app_secret');
  await userEvent.tab();
  await expect.element(page.getByText('已有同名的参数')).toBeVisible();
  await expect.element(second).toHaveValue('app_secret_2');
  expect(current.fields.map(({ key }) => key)).toEqual(['app_secret', 'app_secret_2']);
});
