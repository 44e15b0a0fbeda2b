/*
 * Tests the polling of run states with fake timers and scripted answers. `Page` mounts the hook
 * and hands its `follow` to the tests; `read` notes each question in `asked` and takes the next
 * entry of `answers`, while both callbacks write to `heard`, so their order can be compared too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Id } from '../../contracts/widget';
import { show } from '../../shell/ui/testUi';
import { useRunStates } from './useRunStates';

let follow: (ids: Id[]) => void;
let asked: Id[][];
let answers: ({ id: Id; status: number }[] | Error)[];
let heard: unknown[][];

function Page() {
  ({ follow } = useRunStates({
    first: 1000,
    async read(ids) {
      asked.push(ids);
      // When the script has run out, the answer names no run, which the follower takes as the end
      // of all it asked about.
      const answer = answers.shift() ?? [];
      if (answer instanceof Error) throw answer;
      return answer;
    },
    onState: (id, status) => heard.push([id, status]),
    onEnd: (ids) => heard.push(['end', ...ids]),
  }));
  return 'ready';
}

beforeEach(async () => {
  [asked, answers, heard] = [[], [], []];
  show(<Page />);
  await vi.waitFor(() => expect(document.body.textContent).toContain('ready'));
  // Timers are faked only after the page has rendered in real time. The follower sets its first
  // timer in `follow`, so the tests control each wait.
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

const after = (ms: number) => vi.advanceTimersByTimeAsync(ms);

test('one question for all runs; what has ended is asked for no more, and a group ends with its last run', async () => {
  answers = [
    [
      { id: 1, status: 1 },
      { id: 2, status: 0 },
      { id: 3, status: 2 },
    ],
    [{ id: 1, status: 0 }],
  ];
  follow([1, 2]);
  // Joins the timer already running instead of starting another, so one question covers both
  // groups.
  follow([3]);
  await after(999);
  expect(asked).toEqual([]);
  await after(1);
  expect(asked).toEqual([[1, 2, 3]]);
  await after(2000);
  expect(asked.at(-1)).toEqual([1, 3]); // the server no longer names 3
  // Run 2 ends with the first answer, but its group waits for run 1. Run 3 ends by not being
  // named, so it gets no state of its own, only its group's end.
  expect(heard).toEqual([
    [1, 1],
    [2, 0],
    [3, 2],
    [1, 0],
    ['end', 1, 2],
    ['end', 3],
  ]);
  await after(60_000);
  expect(asked).toHaveLength(2);
});

test('questions without an answer come again, ever later, and the run ends in its true state', async () => {
  const lost = () => new Error('lost');
  // An answer that isn't a list counts as a failure like a lost one, so five failures come before
  // the first usable answer.
  answers = [lost(), lost(), { detail: 'x' } as never, lost(), lost(), [{ id: 7, status: 0 }]];
  follow([7]);
  await after(1000);
  // Each pair is a wait and the number of questions asked after it. The fifth failure is past the
  // end of the table of waits, so 30 seconds is used again.
  for (const [wait, count] of [
    [2000, 2],
    [4000, 3],
    [8000, 4],
    [30_000, 5],
    [30_000, 6],
  ] as const) {
    await after(wait - 1);
    expect(asked).toHaveLength(count - 1);
    await after(1);
    expect(asked).toHaveLength(count);
  }
  expect(heard).toEqual([
    [7, 0],
    ['end', 7],
  ]);
});
