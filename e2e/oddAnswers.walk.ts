/*
 * Visits the pages twice with spoilt answers, first with damaged records in the lists, then with
 * null instead of a body, and gathers those that show a text they mustn't. The handler on the
 * server stays the same for both rounds, as it looks up the variable edit at each request. textAt
 * decides when a page has settled. Findings are collected, so that one failure reports all the
 * pages concerned.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { isRecord } from '../renderer/kernel/records';
import { walk } from './kit/walk';

const PAGES = {
  workspace: 'agent agent/automation agent/skills agent/memories analysis dataset form knowledge recycle-bin',
  portal: 'contents',
  dataspace: 'data-center/enterprise-data data-center/indicators project portal publish/pending publish/published',
  mobile: 'portal chat history automation',
  ai: 'models employees channels skills connectors knowledge',
  settings: `users departments roles permissions user-attributes organisation appearance watermark announcements sessions
    audit-log recycle-bin data-connections external-connections masking-rules`,
  admin: 'organization-manage user-manage agent-manage integration-app audit-log server-log backups',
};
/**
 * Splits at any white space, because one of the lists runs over two lines; "portal: contents"
 * becomes "/portal/contents".
 */
const paths = Object.entries(PAGES).flatMap(([area, pages]) => pages.split(/\s+/).map((page) => `/${area}/${page}`));

/** What the page says once nothing more comes. */
async function textAt(main: Page, path: string): Promise<string> {
  await main.evaluate((to) => {
    location.hash = to;
  }, path);
  const read = async () => {
    await main.evaluate(async () => {
      for (let frame = 0; frame < 6; frame++) await new Promise(requestAnimationFrame);
    });
    return main.locator('body').innerText();
  };
  let text = '';
  // Done when two readings in a row agree and no longer speak of loading. There is no limit here:
  // a page that loads for ever runs into the time limit of the walk.
  for (let next = await read(); next !== text || text.includes('正在加载'); next = await read()) text = next;
  return text;
}

/** Puts a record in front of each list that says nothing but its id, and nothing at all behind it. */
function damaged(value: unknown): unknown {
  if (Array.isArray(value)) {
    const [first] = value;
    if (!isRecord(first)) return value;
    const empty = Object.fromEntries(Object.keys(first).map((key) => [key, key === 'id' ? 'x9' : null]));
    // [{ id: 1, name: 'a' }] becomes [{ id: 'x9', name: null }, null, { id: 1, name: 'a' }]. Lists
    // inside the real records are treated likewise; empty lists and lists of plain values stay as
    // they are.
    return [empty, null, ...value.map(damaged)];
  }
  return isRecord(value) ? Object.fromEntries(Object.entries(value).map(([key, one]) => [key, damaged(one)])) : value;
}

walk(
  'damaged records cost no page, and an empty answer is nowhere taken for an empty list',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    const fallen: string[] = [];
    let edit = damaged;
    // The permission summary and the profile keep their true answers.
    const calls = /^\/(api|sys)\/(?!yqt\/permissions\/summary|kr\/account\/profile)/;
    // The arrow function matters: with edit passed directly, the second round would still use
    // damaged.
    server.control.next(calls, { method: 'GET', times: Number.POSITIVE_INFINITY, edit: (body) => edit(body) });
    const visit = async (fault: RegExp) => {
      for (const path of paths) {
        const found = fault.exec(await textAt(main, path));
        if (found) fallen.push(`${path}: ${found[0]}`);
      }
    };
    await visit(/页面出错了/);
    edit = () => null;
    // With null nothing is known, so "no data", a count of 0 or "no access" would be a false
    // statement.
    await visit(/页面出错了|暂无数据|共 0 条|没有访问权限/);
    expect(fallen).toEqual([]);
  },
  240_000,
);
