/*
 * Checks which addresses open and with what parameters, and which problem the settings report.
 */
import { expect, test } from 'vitest';
import type { LinkParameter } from '../../services/portal';
import { linkAddress, validateExternalLinkParameterSettings } from './linkParameters';

/**
 * Without a `realname` the name stands in; its blank and "&" show that values are encoded. The
 * missing phone is passed as an empty text.
 */
const reader = { username: 'demo', name: '林 清&x', phone: undefined };
const as = (source: LinkParameter['source'], name: string, value?: string): LinkParameter => ({ name, source, value });

// In the first case `u` is in the address already, so its 1 stays and the username is not added.
test.each<[string, LinkParameter[], string | undefined]>([
  [
    'https://a.cn/x?u=1#y',
    [as('realname', 'n'), as('username', 'u')],
    'https://a.cn/x?u=1&n=%E6%9E%97+%E6%B8%85%26x#y',
  ],
  ['http://a.cn', [as('fixed', 'k', '1'), as('phone', 'p')], 'http://a.cn/?k=1&p='],
  ['javascript:alert(1)//http://a.cn', [], undefined],
  ['file:///etc/passwd', [], undefined],
  ['//a.cn', [], undefined],
])('%s opens as it may', (address, parameters, opened) =>
  expect(linkAddress(address, parameters, reader)).toBe(opened),
);

// Names are compared without blanks around them, so "a " repeats "a"; a fixed value of blanks
// counts as none.
test.each<[LinkParameter[], string | undefined]>([
  [[as('username', 'a'), as('fixed', 'b', '1')], undefined],
  [[as('username', ' ')], 'noName'],
  [[as('username', 'a'), as('phone', 'a ')], 'sameName'],
  [[as('fixed', 'a', ' ')], 'noValue'],
])('%j: %s', (parameters, problem) => expect(validateExternalLinkParameterSettings(parameters)).toBe(problem));
