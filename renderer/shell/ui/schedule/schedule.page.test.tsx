/*
 * Drives the schedule fields in a browser through a form that holds a draft and writes it out at
 * each render. The first test walks through the kinds and compares the written record; the second
 * follows the hint about short months as days are chosen.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { readSchedule, type Schedule, writeSchedule } from '../../../kernel/schedule';
import { show } from '../testUi';
import { ScheduleFields } from './ScheduleFields';

/**
 * What would be saved for the draft drawn last; `Form` sets it on each render, so the tests can
 * read it without submitting.
 */
let stored: Schedule;

function Form({ record }: { record: Partial<Schedule> }) {
  const [draft, setDraft] = useState(() => readSchedule(record));
  stored = writeSchedule(draft);
  return <ScheduleFields value={draft} onChange={setDraft} />;
}

test('a calendar is put together, and every kind keeps its field while others are tried', async () => {
  show(<Form record={{ refresh_type: 0, refresh_time: '08:00,18:30' }} />);
  await page.getByText('按日程').click();
  expect(stored.refresh_cron).toBe('0 8 * * *');
  await page.getByText('每周', { exact: true }).click();
  await page.getByText('周日').click();
  // Monday is among the default choices, so Sunday joins it. The choices count Sunday as 7, while
  // the expression writes it as 0.
  expect(stored.refresh_cron).toBe('0 8 * * 0,1');
  // These two clicks take both days away again, and a week without days has no expression that
  // comes true.
  await page.getByText('周一').click();
  await page.getByText('周日').click();
  await expect.element(page.getByText('请选择日期')).toBeVisible();
  await page.getByText('表达式', { exact: true }).click();
  await page.getByRole('textbox').fill('0 0 31 2 *');
  await expect.element(page.getByText('永远不会执行', { exact: false })).toBeVisible();
  await page.getByRole('textbox').fill('*/15 8 * * 1-5');
  await expect.element(page.getByText('按服务器的时间执行')).toBeVisible();
  await page.getByText('每天定时').click();
  // The written record leaves out the expression of a kind that isn't chosen, but the draft still
  // has it: going back to the calendar below brings it up again.
  expect(stored).toEqual({ refresh_type: 0, refresh_time: '08:00,18:30', refresh_interval: 0, refresh_cron: '' });
  await page.getByText('按日程').click();
  expect(stored.refresh_cron).toBe('*/15 8 * * 1-5');
});

test('whoever chooses the 31st hears of the months that have none, until the last day joins it', async () => {
  show(<Form record={{ refresh_type: 3, refresh_cron: '0 8 28 * *' }} />);
  const warning = page.getByText('没有所选日期的月份不执行', { exact: false });
  const days = page.getByRole('combobox', { name: '选择日期' });
  const choose = async (day: string) => {
    await days.fill(day);
    await page.getByText(day, { exact: true }).last().click();
  };
  await expect.element(days).toBeVisible();
  // Each month has a 28th, so there is nothing to warn of yet.
  expect(warning.elements()).toHaveLength(0);
  await choose('31日');
  await expect.element(warning).toBeVisible();
  await choose('最后一天');
  await expect.poll(() => warning.elements().length).toBe(0);
});
