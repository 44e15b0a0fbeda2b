/*
 * Measures how long the page is blocked while the picker searches 20,000 people from a fake
 * server. The picker is opened first, so only typing and finding the match are timed.
 */
import { createElement } from 'react';
import { page, userEvent } from 'vitest/browser';
import { figure, longestTask } from '../../../../e2e/kit/bench';
import { fakeServer, show } from '../testUi';
import { OrganisationPicker } from './OrganisationPicker';

/**
 * Each name is shared by 50 people; number 19999 gets 19999 % 400 = 399.
 */
const people = Array.from({ length: 20_000 }, (_, id) => ({ id, name: `员工${id % 400}`, username: `login${id}` }));

figure('the picker finds one of 20,000 people', {
  async measure() {
    fakeServer({ 'GET /api/yqt/user/simple_list/': () => people });
    show(createElement(OrganisationPicker, { kind: 'member', value: '0' }));
    await page.getByText('员工0 (login0)').first().click();
    return longestTask(async () => {
      await userEvent.keyboard('login19999');
      await page.getByText('员工399 (login19999)').first().click({ trial: true });
    });
  },
  goal: 'within 50 ms',
});
