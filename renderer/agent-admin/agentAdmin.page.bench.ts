/*
 * Measures the longest task while three heavy screens are worked: a plan that streams into the
 * editor, a table of 300 documents and a list of 500 skills. Each figure mounts its component,
 * waits until a known text is in the page, and only then hands the work to longestTask, so
 * mounting stays out of the measured callback. The two lists get their rows from a fake server,
 * which is set up before the component is shown.
 */
import { createElement, useSyncExternalStore } from 'react';
import { page, userEvent } from 'vitest/browser';
import { figure, longestTask } from '../../e2e/kit/bench';
import { CodeEditor } from '../shell/ui/editor/CodeEditor';
import { fakeServer, show } from '../shell/ui/testUi';
import { DocumentsTab } from './knowledge/documents/DocumentsTab';
import SkillManagement from './skills/management';
import { PlanSession } from './tasks/PlanSession';

const PIECES = 5000;
const line = '1. 读取各大区的订单和回款，与前一周比较。\n';
/**
 * Resolves in the next animation frame, which gives the browser a turn to render between steps.
 */
const frame = () => new Promise(requestAnimationFrame);

/** Settles when the text is in the page. */
async function shown(text: string): Promise<void> {
  // Has no limit of its own: a text that does not appear keeps it waiting.
  while (!document.body.textContent?.includes(text)) await frame();
}

figure('a plan of 200 kB arrives in 5,000 pieces', {
  async measure() {
    const plan = new PlanSession(
      { id: 1, name: '周报' },
      { calls: {} as never, store: async () => {}, say: async (text) => text, tell: () => {}, onTask: () => {} },
    );
    const Plan = () => {
      const { text } = useSyncExternalStore(plan.subscribe, plan.getSnapshot);
      return createElement(CodeEditor, { value: text, language: 'markdown', readOnly: true, height: '500px' });
    };
    show(createElement(Plan));
    // The line has 23 characters, so two make 46 and the cut leaves 40; 5,000 such pieces are
    // 200,000 characters.
    const piece = line.repeat(2).slice(0, 40);
    await plan.handle({ type: 'task_skill_preview', task_skill_preview_delta: piece });
    await shown('读取各大区');
    return longestTask(async () => {
      // Starts at 1 because the first piece is already in the page; 4,999 more make 5,000.
      for (let count = 1; count < PIECES; count++) {
        // Not awaited, so ten pieces come in between two frames.
        void plan.handle({ type: 'task_skill_preview', task_skill_preview_delta: piece });
        if (count % 10 === 0) await frame();
      }
    });
  },
  goal: 'at most 50 ms',
});

const documents = Array.from({ length: 300 }, (_, index) => ({
  id: index,
  file_name: `${index} 使用说明书.pdf`,
  file_size: index * 1000,
  status: index % 7,
  created_at: '2026-01-02T03:04:05Z',
}));

figure('300 documents are scrolled, turned and searched', {
  async measure() {
    fakeServer({ 'GET /api/agents/documents/': () => documents });
    show(
      createElement(DocumentsTab, {
        kbId: 1,
        hasFailed: false,
        canEdit: true,
        canUpload: true,
        canDelete: true,
        onRefresh: () => {},
      }),
    );
    await shown('使用说明书');
    await new Promise((resolve) => setTimeout(resolve, 500));
    return longestTask(async () => {
      const table = document.querySelector('.ant-table-body, .ant-table-tbody-virtual-holder');
      // Twenty steps of 50 pixels, from 0 to 950, with a frame after each.
      for (let top = 0; top < 1000; top += 50) {
        if (table) table.scrollTop = top;
        await frame();
      }
      document.querySelector<HTMLElement>('.ant-pagination-item-2')?.click();
      await frame();
      await userEvent.type(page.getByRole('textbox').first(), '29');
      await userEvent.keyboard('{Enter}');
    });
  },
  goal: 'at most 50 ms',
});

const skills = Array.from({ length: 500 }, (_, index) => ({
  id: index,
  name: `skill-${index}`,
  display_name: `技能 ${index}`,
  description: '把本周数据整理成一页周报。',
  source_ns: 'org',
  is_active: true,
}));

figure('500 skills are scrolled and searched', {
  async measure() {
    fakeServer({ 'GET /api/agents/skill-configs/': () => skills });
    show(createElement(SkillManagement));
    await shown('技能 3');
    await new Promise((resolve) => setTimeout(resolve, 500));
    return longestTask(async () => {
      // Scrolls whatever overflows, so the figure does not depend on the class name of the list.
      for (const box of document.querySelectorAll('*')) if (box.scrollHeight > box.clientHeight) box.scrollTop = 500;
      await userEvent.type(page.getByRole('textbox').first(), '技能 49');
      await userEvent.clear(page.getByRole('textbox').first());
    });
  },
  goal: 'at most 50 ms',
});
