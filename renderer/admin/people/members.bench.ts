/*
 * Times queryOrganizationMembers on 50,000 members with a keyword, two sort fields and the third
 * page, against a plain sort by username with the same collator settings.
 */
import { bench } from '../../../e2e/kit/bench';
import { normalizeOrganizationMember, queryOrganizationMembers } from './members';

/**
 * 7919 and 50,000 share no factor, so each username occurs once, out of order: places 0, 1 and 7
 * get user0, user7919 and user5433.
 */
const members = Array.from({ length: 50_000 }, (_, place) =>
  normalizeOrganizationMember({
    id: place,
    username: `user${(place * 7919) % 50_000}`,
    realname: `王${place % 97}`,
    is_active: place % 10 > 0,
  }),
);
const collator = new Intl.Collator('zh-CN', { numeric: true, sensitivity: 'base' });

bench('search, sort and page 50,000 members', {
  run: () =>
    queryOrganizationMembers(members, { page: 3, params: { keyword: 'user', ordering: 'username,-realname' } }),
  baseline: () => ({
    list: members.toSorted((one, other) => collator.compare(one.username, other.username)),
    total: 0,
  }),
  goal: 'at most 1.5 times the bare sort',
});
