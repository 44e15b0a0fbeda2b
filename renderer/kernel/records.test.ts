/*
 * Checks that lists are found bare, under results or under data; otherwise the answer is an empty
 * list.
 */
import { expect, test } from 'vitest';
import { normalizeListResponse } from './records';

test.each([
  [[1], [1]],
  [{ results: [1] }, [1]],
  [{ data: [1] }, [1]],
  [{ list: [1] }, []],
  [null, []],
])('the list in %j', (answer, list) => expect(normalizeListResponse(answer)).toEqual(list));
