/*
 * Runs the usage tab in a browser page against a fake server. The first test lets the session
 * expire with typed work in two tabs and expects it back after a new mount. The second alters the
 * stored prompt behind the open form, as a colleague would, and checks what is sent and when the
 * user is asked.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { PromptTemplate, SkillConfig } from '../../../services/agent/skills';
import { runSessionSteps } from '../../../shell/core/session';
import { storage } from '../../../shell/core/storage';
import { closePages, fakeServer, show } from '../../../shell/ui/testUi';
import { SkillMdTab } from '../editor/SkillMdTab';
import { UsageSettingsTab } from './UsageSettingsTab';

test('what was typed about a skill when the login ended is there again', async () => {
  const skill = { id: 's-1', name: 'report', display_name: '周报生成' } as SkillConfig;
  fakeServer({
    'GET /api/agents/prompt-templates/': () => [{ id: 'p-1', title: '周报', content: '写周报' }],
    'GET /api/agents/skill-configs/s-1/files/': () => new Response('# 周报'),
  });
  storage.setJSON('user', { id: 7 });
  const open = () =>
    show(
      <>
        <UsageSettingsTab skill={skill} onChangedState={() => {}} />
        <SkillMdTab skill={skill} onChangedState={() => {}} />
      </>,
    );
  const title = page.getByRole('textbox', { name: '标题' });
  const text = page.getByRole('textbox', { name: 'SKILL.md' });
  open();
  await page.getByRole('button', { name: '周报', exact: true }).click();
  await title.fill('部门周报');
  await text.fill('# 部门周报');
  // Comes before closePages, while the form and the editor are still mounted and can be read.
  await runSessionSteps('expiry');
  closePages();
  // Nothing is clicked this time: the left work itself has to open the saved prompt.
  open();
  await expect.element(text).toHaveValue('# 部门周报');
  await expect.element(title).toHaveValue('部门周报');
  // The button still has the old title because the new one was typed but not saved.
  await expect.element(page.getByRole('button', { name: '周报', exact: true })).toHaveAttribute('aria-current', 'true');
});

test('a new title of a prompt leaves the text that a colleague has written, and who changes the same is asked', async () => {
  const stored: PromptTemplate = { id: 'p-1', title: '周报', content: '写周报，部门：{{部门}}。' };
  // Both handlers share one object, so a PATCH, or an assignment in the test, shows in the next
  // GET.
  const calls = fakeServer({
    'GET /api/agents/prompt-templates/': () => [stored],
    'PATCH /api/agents/prompt-templates/p-1/': ({ body }) => Object.assign(stored, body),
  });
  const sent = () => calls.filter(({ method }) => method === 'PATCH').map(({ body }) => body);
  const skill = { id: 's-1', name: 'report', display_name: '周报生成' } as SkillConfig;
  show(<UsageSettingsTab skill={skill} onChangedState={() => {}} />);
  // Ant Design may put a space between two Chinese characters on a button, and its loading icon
  // adds to the name.
  const save = page.getByRole('button', { name: /^(loading )?保\s?存$/ });
  const title = page.getByRole('textbox', { name: '标题' });

  await page.getByRole('button', { name: '周报', exact: true }).click();
  await expect.element(title).toHaveValue('周报');
  await title.fill('部门周报');
  stored.content = '写一页周报。';
  await save.click();
  await expect.element(page.getByRole('button', { name: '部门周报' })).toHaveAttribute('aria-current', 'true');
  // The new title goes out without the content, so the colleague's text is not overwritten.
  expect(sent()).toEqual([{ title: '部门周报', skill_name: '周报生成' }]);

  await title.fill('每周周报');
  // Now one field has three values: '部门周报' as known, '每周周报' as typed and '销售周报' on the server.
  stored.title = '销售周报';
  await save.click();
  await expect.element(page.getByText('修改过：标题')).toBeVisible();
  await page
    .getByRole('button', { name: /取\s?消/ })
    .last()
    .click();
  // Waits for the cancelled save to end before counting; the one PATCH is still that of the first
  // save.
  await expect.element(save).toBeEnabled();
  expect([sent().length, stored]).toMatchObject([1, { title: '销售周报', content: '写一页周报。' }]);
});
