/*
 * Kills the client again and again while tool calls run, disturbs the server in between, and then
 * compares three records: the lines that the commands wrote, the outcome that each call has on the
 * server, and the results that the client reported. One loop turn is one life of the client, and
 * the calls of all lives go into one list, whose index is also the number that a command writes.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import type { SampleServer } from '../sample-server/server';
import { walk } from './kit/walk';

const KILLS = 10;
const CALLS_PER_LIFE = 20;
const RESULT_CALL = /local-tool-invocations\/([^/]+)\/(?:completed|failed|rejected|cancelled)\/$/;

walk(
  'every tool call ends with one outcome and runs once at most, whatever breaks meanwhile',
  { timeout: 1_200_000 },
  async ({ client, server }) => {
    const { localTools } = server.areas;
    localTools.leaseMs = 3000;
    const runs = join(client.userDataDir, 'runs.txt');
    // The line is written before the sleep, so a kill can hit a command that has already left its
    // mark. Call 10 sleeps 0.1 seconds and needs a yes; call 7 sleeps as long and needs none.
    const call = (number: number) =>
      localTools.call({
        tool_name: 'Bash',
        arguments: { command: `echo ${number} >> '${runs}'; sleep 0.${number % 3}` },
        conversation_id: 'c1',
        requires_confirmation: number % 5 === 0,
      });
    const calls: ReturnType<typeof call>[] = [];

    // Ten kills make eleven lives, so 220 calls in all; the last life is not killed and can finish
    // what is left.
    for (let life = 0; life <= KILLS; life++) {
      if (life > 0) await client.kill();
      localTools.refusesOldClaims = life % 2 === 1;
      await client.start('--server', server.url);
      const page = await client.window(life > 0 ? 'main' : 'login');
      if (life === 0)
        await page.evaluate((token) => window.DesktopBridge?.auth.setToken(token), server.loginByName('demo'));
      // The listener lives in the page and goes with it, so each life needs a new one before its
      // calls begin.
      await agreeToAll(page);
      await vi.waitUntil(() => server.control.streams(/devices/).length);
      for (let step = 0; step < CALLS_PER_LIFE; step++) {
        calls.push(call(calls.length));
        await wait(50);
        disturb(server, step);
      }
      // The next kill comes while some of them run.
      await vi.waitUntil(() => calls.filter(({ outcome }) => outcome).length > calls.length - CALLS_PER_LIFE / 2);
    }
    await Promise.all(calls.map(({ finished }) => finished));

    const ran = readFileSync(runs, 'utf8').trim().split('\n');
    expect(new Set(ran).size).toBe(ran.length);
    const completed = calls.flatMap(({ outcome }, number) => (outcome?.action === 'completed' ? [String(number)] : []));
    // Only contained, not equal: a command cut off in its sleep has written its number without
    // being completed.
    expect(ran).toEqual(expect.arrayContaining(completed));
    // A kill waits until more than all but ten calls have an outcome, so at most nine are open.
    // Ten kills can interrupt 90, which stays below the limit of 100.
    const others = calls.filter(({ outcome }) => outcome?.action !== 'completed');
    expect(others.map(({ outcome }) => outcome?.payload.error_code)).toEqual(
      others.map(() => 'LOCAL_TOOL_INTERRUPTED'),
    );
    // A kill interrupts no more than what was open then.
    expect(others.length).toBeLessThan((KILLS * CALLS_PER_LIFE) / 2);
    // The same result may come twice, two different ones never.
    const reports = server.control.calls(RESULT_CALL).map(({ path, body }) => {
      // The token may differ when the same result is sent again, so it is left out of the
      // comparison.
      const { fencing_token, ...outcome } = body as Record<string, unknown>;
      return path + JSON.stringify(outcome);
    });
    // Repeats fall together in the set. Fewer than 220 would mean a call without a report, more
    // would mean a call with two different ones.
    expect(new Set(reports).size).toBe(calls.length);
  },
);

/** A user who says yes to every question, in whatever window it comes. */
async function agreeToAll(page: Page): Promise<void> {
  await page.evaluate(() => {
    const { agent } = window.DesktopBridge ?? {};
    agent?.onLocalToolConfirmationChanged((change) => {
      if (change.type !== 'upsert' || change.item.status !== 'pending') return;
      void agent.decideLocalToolConfirmation(change.item.invocation_id, 'confirmed');
    });
  });
}

/**
 * Spreads five troubles over the twenty steps of each life, three steps apart, so that calls go on
 * between them.
 */
function disturb({ control, areas }: SampleServer, step: number): void {
  if (step === 5) control.next(/\/(?:claim|completed)\/$/, { status: 500 });
  if (step === 8) areas.localTools.renewEpochs();
  if (step === 11) control.next(/\/(?:claim|completed)\/$/, { drop: true });
  if (step === 14) control.next(/pending\/$/, { status: 500 });
  if (step === 17) for (const stream of control.streams(/devices/)) stream.cut();
}
