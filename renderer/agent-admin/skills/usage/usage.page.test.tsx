import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { PromptTemplate, SkillConfig } from '../../../services/agent/skills';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { UsageSettingsTab } from './UsageSettingsTab';

test('a new title of a prompt leaves the text that a colleague has written, and who changes the same is asked', async () => {
  const stored: PromptTemplate = { id: 'p-1', title: '周报', content: '写周报，部门：{{部门}}。' };
  const calls = fakeServer({
    'GET /api/agents/prompt-templates/': () => [stored],
    'PATCH /api/agents/prompt-templates/p-1/': ({ body }) => Object.assign(stored, body),
  });
  const sent = () => calls.filter(({ method }) => method === 'PATCH').map(({ body }) => body);
  const skill = { id: 's-1', name: 'report', display_name: '周报生成' } as SkillConfig;
  show(<UsageSettingsTab skill={skill} onChangedState={() => {}} />);
  const save = page.getByRole('button', { name: /^(loading )?保\s?存$/ });
  const title = page.getByRole('textbox', { name: '标题' });

  await page.getByRole('button', { name: '周报', exact: true }).click();
  await expect.element(title).toHaveValue('周报');
  await title.fill('部门周报');
  stored.content = '写一页周报。';
  await save.click();
  await expect.element(page.getByRole('button', { name: '部门周报' })).toHaveAttribute('aria-current', 'true');
  expect(sent()).toEqual([{ title: '部门周报', skill_name: '周报生成' }]);

  await title.fill('每周周报');
  stored.title = '销售周报';
  await save.click();
  await expect.element(page.getByText('修改过：标题')).toBeVisible();
  await page
    .getByRole('button', { name: /取\s?消/ })
    .last()
    .click();
  await expect.element(save).toBeEnabled();
  expect([sent().length, stored]).toMatchObject([1, { title: '销售周报', content: '写一页周报。' }]);
});
