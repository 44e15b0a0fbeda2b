/*
 * Tests how hierarchyOf builds trees from rows. The helper turns ids back into names, so that
 * expectations read as trees, and checks the source row of each bond on the way.
 */
import { expect, test } from 'vitest';
import { hierarchyOf } from './people';

const drawn = (rows: unknown[][]) => {
  const { people, bonds } = hierarchyOf(rows);
  const nameOf = (id: string) => people.find((one) => one.id === id)?.name;
  // A press on a line means the row of the lower one.
  expect(bonds.map(({ sourceIndex }) => rows[sourceIndex]![0])).toEqual(bonds.map(({ target }) => nameOf(target)));
  return [people.map(({ name }) => name), bonds.map(({ source, target }) => `${nameOf(source)}>${nameOf(target)}`)];
};

test('people of one name are two, and no parent is the top as well as an empty one', () => {
  // Yu is missing from the result because the text '1' isn't the number 1, and Zu because no row
  // has the id 9.
  const rows = [
    ['Li', 1, null, 5],
    ['Wu', 2, 1, 3],
    ['Li', 3, 2, 1],
    ['Xu', 4, '', 2],
    ['Yu', 5, '1', 2],
    ['Zu', 6, 9, 1],
  ];
  expect(drawn(rows)).toEqual([
    ['Li', 'Wu', 'Li', 'Xu'],
    ['Li>Wu', 'Wu>Li'],
  ]);
});

test('whoever is his own ancestor is cut there', () => {
  // The second row with id 1 is skipped as already placed; Self is never reached from the top.
  const rows = [
    ['A', 1, null, 1],
    ['B', 2, 1, 1],
    ['A again', 1, 2, 1],
    ['C', 3, 2, 1],
    ['Self', 4, 4, 1],
  ];
  expect(drawn(rows)).toEqual([
    ['A', 'B', 'C'],
    ['A>B', 'B>C'],
  ]);
});
