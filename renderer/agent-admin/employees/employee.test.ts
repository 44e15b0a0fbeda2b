/*
 * Checks the way of an employee from record to form and back, along with two helpers of
 * neighbouring modules: one that reduces an address to its origin, and one that keeps a missing
 * user visible in a list of options. All of them are plain functions, so nothing is rendered and
 * no server is needed.
 */
import { expect, test } from 'vitest';
import { withUnavailableExecutionUser } from '../parts/UserSelect';
import { employeeForm, employeePayload, stepOf } from './employee';
import { originOf } from './integration/app';

// Five tags are more than the form offers inputs for, yet all must return, or saving would delete
// the rest. `owner` stands for any field the form does not know; it must not be sent back.
test('a stored employee comes back as it was, with what the form can hold', () => {
  const stored = {
    id: 'e',
    name: '助理',
    capability_tags: ['a', 'b', 'c', 'd', 'e'],
    suggested_questions: ['一？', '二？'],
    default_tools_enabled: false,
    skills: ['s'],
    owner: 5,
  };
  const form = employeeForm(stored);
  expect(form.capability_tags).toEqual(['a', 'b', 'c', 'd', 'e']);
  expect(employeePayload(form)).toMatchObject({
    name: '助理',
    nickname: '',
    capability_tags: ['a', 'b', 'c', 'd', 'e'],
    suggested_questions: ['一？', '二？'],
    default_llm_model: null,
    default_tools_enabled: false,
    skills: ['s'],
  });
  expect(employeePayload(form)).not.toHaveProperty('owner');
  expect(employeePayload(form)).not.toHaveProperty('suggested_questions_text');
});

test('what is blank is not sent', () => {
  const payload = employeePayload({
    ...employeeForm(),
    name: ' 新 ',
    capability_tags: [' ', 'x ', ''],
    suggested_questions_text: '\n问 \n\n',
  });
  expect(payload).toMatchObject({
    name: '新',
    capability_tags: ['x'],
    suggested_questions: ['问'],
    default_tools_enabled: true,
    display_category: '',
  });
  // An unknown field leads to the first step instead of -1, which the editor could not show.
  expect([stepOf('position'), stepOf('goal'), stepOf('unknown')]).toEqual([0, 1, 0]);
});

// The default port and capitals go, another port stays. A path, a user name, another scheme or no
// scheme at all makes the text no portal.
test.each([
  ['https://Portal.example.com:443/', 'https://portal.example.com'],
  ['http://10.0.0.5:8080', 'http://10.0.0.5:8080'],
  ['https://门户.example', 'https://xn--zoup46i.example'],
  ['https://a.example/shop', undefined],
  ['https://me@a.example', undefined],
  ['ftp://a.example', undefined],
  ['portal.example.com', undefined],
])('the portal %s is known as %s', (text, origin) => {
  expect(originOf(text)).toBe(origin);
});

// `toBe` asks for the very same array when nothing has to be added. The first case also shows that
// '1' matches the option 1. Without a name the value itself serves as the label.
test('an execution user who has left stays to be seen', () => {
  const options = [{ value: 1, label: '王芳' }];
  expect(withUnavailableExecutionUser(options, '1', '', '已不可用')).toBe(options);
  expect(withUnavailableExecutionUser(options, undefined, '', '已不可用')).toBe(options);
  expect(withUnavailableExecutionUser(options, 9, '高远', '已不可用')[0]).toEqual({
    value: 9,
    label: '高远 (已不可用)',
    disabled: true,
  });
  expect(withUnavailableExecutionUser(undefined, 9, undefined, 'x')).toMatchObject([{ label: '9 (x)' }]);
});
