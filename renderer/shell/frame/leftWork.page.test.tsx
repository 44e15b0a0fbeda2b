/*
 * Runs pages against a fake server, ends the login in the middle of the work and looks at what the
 * user finds after the next one. The first test types into an editor, checks that the text is in
 * localStorage after the expiry steps, and mounts the page anew to find it in the right record.
 * The second stops an import or upload at its second piece and expects an account of how far it
 * came. A new case is an entry in editors or longWorks.
 */
import { type ReactNode, useState } from 'react';
import { expect, test } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { DocumentsTab } from '../../agent-admin/knowledge/documents/DocumentsTab';
import { SegmentsTab } from '../../agent-admin/knowledge/segments/SegmentsTab';
import FlowWorkbench from '../../data/flows/designer';
import HtmlBiDesignerPage from '../../documents/html-bi/designer/HtmlBiDesigner';
import { RenderTable } from '../../forms/data/table/RenderTable';
import { fetchFeaturePermissions } from '../core/featurePermissions';
import { PERMISSIONS } from '../core/permissions';
import { runSessionSteps } from '../core/session';
import { storage } from '../core/storage';
import { SharedDataProvider } from '../ui/organisation/SharedDataProvider';
import { closePages, fakeServer, show } from '../ui/testUi';

/**
 * The keys of answers are method and path; a page without open shows its field at once.
 */
interface Editor {
  page: ReactNode;
  at?: string;
  answers: Record<string, unknown>;
  /** Leads to the field, in the record that is meant or in another one. */
  open?(isOther?: boolean): Promise<void>;
  field(): Locator;
  /**
   * What is typed here must not reach localStorage, and the mask from the server has to stand here
   * again afterwards.
   */
  secret?(): Locator;
}

/**
 * The id goes into the label, so step(2) is 第2步, the name by which openStep finds its button; both
 * steps hold the same 原文 and the same masked password.
 */
const step = (id: number) => ({
  ...{ id, label: `第${id}步`, status: 1, api: 'mail@1', action: 'send', action_info: {}, parent: null },
  params: { text: '原文', password: '********' },
  input_fields: [
    { key: 'text', label: '内容', type: 'str', widget: { props: { allow_reference: false } } },
    {
      key: 'password',
      label: '授权码',
      type: 'password',
      widget: { props: { allow_reference: false, placeholder: '授权码' } },
    },
  ],
});
const openStep = (id: number) => page.getByRole('button', { name: `第${id}步 已通过` }).click();

/**
 * piece('2') has the content 原文2: the number tells the rows apart, while the common 原文 is what the
 * test looks for in an untouched record.
 */
const piece = (id: string) => ({ id, chunk_index: id, content: `原文${id}`, document: 'd-1', source_name: '手册' });

const editors: Record<string, Editor> = {
  'a step of a flow': {
    page: <FlowWorkbench />,
    at: `/flows/workbench?state=${encodeURIComponent('{"id":7}')}`,
    answers: {
      'GET /api/kr/flow/7/': { id: 7, label: '日报', enable: false, nodes: [step(1), step(2)], verify_data: {} },
      'GET /api/kr/node/1/': step(1),
      'GET /api/kr/node/2/': step(2),
      'GET /api/kr/app/mail/': { key: 'mail@1', label: '邮件' },
    },
    open: (isOther) => openStep(isOther ? 1 : 2),
    field: () => page.getByRole('textbox', { name: '内容' }),
    secret: () => page.getByPlaceholder('授权码'),
  },
  'the styles of a live page': {
    page: <HtmlBiDesignerPage />,
    at: '/html-bi-designer?id=4',
    answers: {
      'GET /api/yqt/report/4/': {
        ...{ id: 4, name: '简报', type: 30, content_hash: '1' },
        setting: { page: { body_html: '<p></p>', css: '原文' }, components: {}, interactions: {} },
      },
    },
    field: () => page.getByRole('textbox', { name: '页面样式（CSS）' }),
  },
  'a piece of a knowledge base': {
    page: <SegmentsTab kbId="k-1" canEdit />,
    answers: {
      'GET /api/agents/documents/': [{ id: 'd-1', name: '手册' }],
      'GET /api/agents/document-chunks/': { count: 2, results: ['1', '2'].map(piece) },
    },
    async open(isOther) {
      const row = page.getByRole('row', { name: isOther ? '原文1' : '原文2' });
      await row.getByRole('button', { name: '编辑' }).click();
    },
    field: () => page.getByRole('dialog').getByRole('textbox'),
  },
};

/** Closes what stands in it and opens it anew, as the next login does. */
function Window({ children }: { children: ReactNode }) {
  // The turn is the key of the div below, so going from 0 to 1 makes React drop the whole page
  // with its state and mount a new one.
  const [turn, setTurn] = useState(0);
  return (
    <>
      <button type="button" onClick={() => setTurn(turn + 1)}>
        重新登录
      </button>
      <div key={turn} style={{ height: 570 }}>
        {children}
      </div>
    </>
  );
}

test.each(Object.entries(editors))('what was typed into %s when the login ended is there again', async (_name, one) => {
  const answers = {
    ...one.answers,
    'GET /api/yqt/permissions/summary/': { operationCodes: [PERMISSIONS.m_kr.f_kr_flow_edit] },
  };
  fakeServer(Object.fromEntries(Object.entries(answers).map(([call, answer]) => [call, () => answer])));
  storage.setJSON('user', { id: 7 });
  await fetchFeaturePermissions();
  show(<Window>{one.page}</Window>, { at: one.at });
  await one.open?.();
  await one.field().click();
  await userEvent.keyboard('夜班');
  await one.secret?.().fill('Movara-2026');
  await runSessionSteps('expiry');
  expect(JSON.stringify({ ...localStorage })).toContain('夜班');
  expect(JSON.stringify({ ...localStorage })).not.toContain('Movara-2026');

  // Looks the field up at each call, since the element from before the remount is gone. Form
  // controls give their value, other elements their text.
  const textOf = () => {
    const field = one.field().element();
    return 'value' in field ? field.value : field.textContent;
  };
  await userEvent.keyboard('{Escape}');
  await page.getByText('重新登录').click();
  await one.open?.(true);
  // An editor without open has just one record, so there is no other to compare with.
  if (one.open) {
    await expect.poll(textOf).toContain('原文');
    expect(textOf()).not.toContain('夜班');
    await userEvent.keyboard('{Escape}');
  }
  await one.open?.();
  await expect.poll(textOf).toContain('夜班');
  if (one.secret) await expect.element(one.secret()).toHaveValue('********');
});

interface LongWork {
  page: ReactNode;
  answers: Record<string, unknown>;
  /** What is sent piece by piece. */
  pieces: string;
  begin(): Promise<void>;
  /** The server refuses the second piece; else it is still on its way. */
  isRefused?: boolean;
  told: string[];
}

/**
 * Waits until the document has a file input, since it may appear only after a click, and hands it
 * the files directly, without a system dialog.
 */
async function choose(...files: File[]): Promise<void> {
  const picker = () => document.querySelector<HTMLElement>('input[type=file]');
  await expect.poll(picker).toBeTruthy();
  await userEvent.upload(picker()!, files);
}

const names = Array.from({ length: 250 }, (_, place) => `第 ${place + 1} 台`);
const importIntoForm = {
  page: (
    <SharedDataProvider>
      <RenderTable form_id={1} />
    </SharedDataProvider>
  ),
  answers: {
    'GET /api/yqt/form/1/': { name: '台账', config: { properties: { name: { type: 'string', title: '名称' } } } },
    'GET /api/yqt/form/1/field_permissions/': {},
    'GET /api/yqt/form/1/data/': { results: [], count: 0 },
  },
  pieces: 'POST /api/yqt/form/1/data/batch/',
  async begin() {
    await page.getByRole('button', { name: '导入' }).click();
    await choose(new File([['名称', ...names].join('\n')], '台账.csv'));
    await page.getByRole('button', { name: '下一步' }).click();
    await page.getByRole('dialog').getByRole('button', { name: '导入' }).click();
  },
};

const longWorks: Record<string, LongWork> = {
  'an import': {
    ...importIntoForm,
    told: ['成功 100 条，失败 50 条，不确定 100 条', '不确定第 102–201 行', '第 202–251 行：已停止，未导入'],
  },
  'a refused import': {
    ...importIntoForm,
    isRefused: true,
    told: ['成功 100 条，失败 150 条', '第 102–251 行：请重新登录'],
  },
  'an upload of documents': {
    page: (
      <DocumentsTab kbId="k-1" canUpload canEdit={false} canDelete={false} hasFailed={false} onRefresh={() => {}} />
    ),
    answers: { 'GET /api/agents/documents/': [] },
    pieces: 'POST /api/agents/documents/upload/',
    begin: () => choose(new File([''], '手册.txt'), new File([''], '制度.txt')),
    told: ['制度.txt', '不确定'],
  },
};

test.each(Object.entries(longWorks))(
  'how far %s was when the login ended is told after the next',
  async (_name, one) => {
    let sent = 0;
    let isExpired = false;
    // A function, because the body of a Response can be read just once.
    const refusal = () => Response.json({ detail: 'Token has expired' }, { status: 401 });
    const answers = Object.entries(one.answers).map(([call, answer]) => [call, () => (isExpired ? refusal() : answer)]);
    fakeServer({
      ...Object.fromEntries(answers),
      // The first piece is answered. The second is either refused with a 401, after which the
      // other calls are refused too, or gets a promise that never settles.
      [one.pieces]() {
        sent += 1;
        isExpired = sent > 1 && one.isRefused === true;
        if (isExpired) return refusal();
        return sent === 1 ? { id: 'd-1', name: '手册.txt' } : new Promise(() => {});
      },
    });
    storage.setJSON('user', { id: 7 });
    show(one.page);
    await one.begin();
    await expect.poll(() => sent).toBeGreaterThan(1);
    // A 401 makes the app end the login by itself, which shows in the removed user; without one
    // the test runs the expiry steps.
    if (one.isRefused) await expect.poll(() => storage.get('user')).toBeNull();
    else await runSessionSteps('expiry');

    closePages();
    isExpired = false;
    // The same user as before comes back, to a server that answers again.
    storage.setJSON('user', { id: 7 });
    await runSessionSteps('login');
    show(one.page);
    for (const text of one.told) await expect.element(page.getByText(text).first()).toBeVisible();
  },
);
