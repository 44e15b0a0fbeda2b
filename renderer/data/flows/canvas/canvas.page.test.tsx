/*
 * Mounts the canvas in a real browser and checks what a user can reach, see and do there. Sample
 * flows are put straight into a session's store instead of being loaded through it. Steps and
 * insertion points are then found as buttons by their names, and the drawn lines are measured as
 * SVG shapes. The page follows the store with a delay, so the first look in a test is polled.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { flows } from '../../../../sample-server/data/flows';
import { show } from '../../../shell/ui/testUi';
import { FlowSession } from '../designer/FlowSession';
import { FlowContext } from '../designer/useFlow';
import { FlowCanvas } from './FlowCanvas';

/**
 * The box of 900 by 600 decides which steps are in view, and the Tab test takes 600 as its lower
 * bound. The flow must have a first step, since that one is selected.
 */
function open(id: number, isEditable = true): FlowSession {
  const session = new FlowSession(id);
  const flow = flows().find((entry) => entry.id === id)!;
  session.store.setState({ flow, selected: flow.nodes[0]!.id });
  show(
    <FlowContext value={session}>
      <div style={{ width: 900, height: 600 }}>
        <FlowCanvas isEditable={isEditable} />
      </div>
    </FlowContext>,
  );
  return session;
}

const namesOf = (name: string | RegExp) =>
  page
    .getByRole('button', { name })
    .elements()
    .map((button) => button.getAttribute('aria-label') ?? button.textContent);

test('Tab leads to every step and insertion point, also to those out of view', async () => {
  open(7103);
  await expect.poll(() => namesOf(/^1\./)).toHaveLength(1);
  // Step 20 has no button yet because it is out of view; the Tab presses below must bring it in.
  expect(namesOf(/^20\./)).toEqual([]);
  document.querySelector<HTMLElement>('.yqt-flow-step button')!.focus();
  const focused = () => document.activeElement?.textContent ?? '';
  for (let count = 0; count < 90 && !focused().startsWith('20.'); count++) {
    const before = document.activeElement;
    await userEvent.tab();
    // Focus must have landed on a new element before the next press, or that press would start
    // from the wrong place.
    await expect.poll(() => document.activeElement !== before && document.activeElement !== document.body).toBe(true);
  }
  expect(focused()).toMatch(/^20\./);
  const { top, bottom } = document.activeElement!.getBoundingClientRect();
  expect([top >= 0, bottom <= 600]).toEqual([true, true]);
});

test('a step that is moved goes anywhere but into itself and to where it stands', async () => {
  open(7101);
  await page.getByRole('button', { name: '循环:逐条处理的操作' }).click();
  await page.getByRole('menuitem', { name: '移动' }).click();
  // Of the seven points three lie in the loop, and one on each side of it.
  await expect.poll(() => namesOf('移动到这里')).toHaveLength(1);
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => namesOf('添加步骤').length).toBeGreaterThan(5);
});

test('who may not change flows sees no way to do so', async () => {
  open(7102, false);
  await expect.poll(() => namesOf(/^1\./)).toHaveLength(1);
  expect(namesOf(/添加|删除|操作/)).toEqual([]);
});

test('no line runs through the words beside it', async () => {
  open(7101);
  const words = () => [...document.querySelectorAll<SVGTextElement>('.yqt-flow-line text')];
  await expect.poll(() => words().map((word) => word.textContent)).toEqual(['(是)', '(否)']);
  const lines = [...document.querySelectorAll<SVGPathElement>('.yqt-flow-line path')];
  // Each path becomes points one unit apart, to be held against the box of each word.
  const places = lines.flatMap((line) =>
    Array.from({ length: Math.ceil(line.getTotalLength()) }, (_, at) => line.getPointAtLength(at)),
  );
  for (const { x, y, width, height } of words().map((word) => word.getBBox())) {
    expect(places.filter((at) => at.x >= x && at.x <= x + width && at.y >= y && at.y <= y + height)).toEqual([]);
  }
});
