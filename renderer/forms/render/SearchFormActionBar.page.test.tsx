/*
 * Checks in the browser which buttons the search bar shows for given settings, and what reset and
 * folding do. Both tests draw it through open, over a stub form that logs its calls into the
 * returned array.
 */
import { type ComponentProps, useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../shell/ui/testUi';
import { SearchFormActionBar } from './SearchFormActionBar';

type Bar = ComponentProps<typeof SearchFormActionBar>;

/** Gives what happens to the form. */
function open(settings: Partial<Bar> = {}): string[] {
  const done: string[] = [];
  const form = { submit: async () => void done.push('submit'), resetFields: () => void done.push('reset') };
  // The bar only reports a wanted fold state, so this wrapper has to hold it for the link to
  // change.
  function Shown() {
    const [isExpand, setExpand] = useState(false);
    return (
      <>
        <p>页面</p>
        <SearchFormActionBar {...{ form, isExpand, setExpand }} searchText="搜索" resetText="清空" {...settings} />
      </>
    );
  }
  show(<Shown />);
  return done;
}
const names = async () => {
  // elements() doesn't wait; without this, rows that expect no buttons could pass before anything
  // is drawn.
  await expect.element(page.getByText('页面')).toBeInTheDocument();
  // antd puts a space between two Chinese characters, so "搜 索" is compared as "搜索".
  return page
    .getByRole('button')
    .elements()
    .map(({ textContent }) => textContent?.replace(/\s/g, ''));
};

// In simple mode even a false retainBtn keeps both buttons; leaving it out keeps none.
test.each<[Partial<Bar>, string[]]>([
  [{}, ['搜索', '清空']],
  [{ retainBtn: ['reset'] }, ['搜索', '清空']],
  [{ mode: 'simple' }, []],
  [{ mode: 'simple', retainBtn: false }, ['搜索', '清空']],
  [{ mode: 'simple', retainBtn: ['reset'] }, ['清空']],
  [{ hasCollapse: true }, ['搜索', '清空', '展开']],
  [{ searchBtnRender: () => undefined }, []],
  [{ searchBtnRender: (submit) => [<button key="own" type="button" onClick={submit} children="查" />] }, ['查']],
])('with %j it shows %j', async (settings, shown) => {
  open(settings);
  expect(await names()).toEqual(shown);
});

test('a reset search runs at once, unless the page resets it, and the link folds and unfolds', async () => {
  const done = open({ hasCollapse: true });
  await page.getByRole('button', { name: /清\s?空/ }).click();
  expect(done).toEqual(['reset', 'submit']);
  await page.getByRole('button', { name: '展开' }).click();
  await page.getByRole('button', { name: '收起' }).click();
  await expect.element(page.getByRole('button', { name: '展开' })).toBeVisible();
});
