/*
 * Sends one record with the sample form's many kinds of field through a workbook and through a web
 * address, and checks that its values come back unchanged. The form on the server is first
 * replaced by the sample form with a single record. That record is exported and imported again,
 * and then a phone without a login opens the shared form with the values in its address and
 * submits it.
 */
import { devices } from 'playwright-core';
import { expect } from 'vitest';
import type { FormField } from '../renderer/contracts/form';
import type { Json } from '../renderer/contracts/widget';
import { everyWidgetForm } from '../sample-server/data/forms/everyWidget';
import { button, walk } from './kit/walk';

const { properties = {} } = everyWidgetForm.schema.properties.free!;
const [sample] = everyWidgetForm.records(new Date());
const stored = sample!.free as Json;
/** What a workbook or an address can't hold: files, markup, and links to other records. */
const isWritten = (key: string) => !/upload|image|html|richText|linkedForm/i.test(key);
const written = Object.fromEntries(Object.entries(stored).filter(([key]) => isWritten(key)));

walk(
  'a form with a field of each kind is exported, imported, and filled in by a stranger on a phone',
  async ({ client, server, openBrowser }) => {
    const records = server.areas.forms.find(701);
    const fields: Record<string, FormField> = { ...properties };
    records.form.schema = { type: 'object', displayType: 'column', properties: fields };
    // Empties the records in place, so that no value of the old form is left beside the new
    // fields.
    for (const { data } of records.all) for (const key of Object.keys(data)) delete data[key];
    records.remove(records.all.slice(1).map(({ id }) => id));
    Object.assign(records.all[0]!.data, stored);

    const main = await client.logIn(server);
    await main.evaluate(() => location.replace('#/workspace/form?node=701'));
    await main.getByText('共 1 条').waitFor();
    const download = main.waitForEvent('download');
    await main.getByRole('button', { name: '导出' }).click();
    const file = await (await download).path();
    await main.getByRole('button', { name: '导入', exact: true }).click();
    await main.locator('input[type=file]').setInputFiles(file);
    await button(main, '下一步').click();
    await button(main.getByRole('dialog'), '导入').click();
    await main.getByText('导入成功，共 1 条').waitFor();
    await button(main, '完成').click();
    await main.getByText('共 2 条').waitFor();
    // The import must bring back the written fields. Other keys are allowed here, while the
    // comparison after the phone's submission allows none.
    expect(records.all[0]!.data).toMatchObject(written);

    const outside = await openBrowser(devices['iPhone 14']);
    const signs: Record<string, string> = { range: ' ~ ', cascader: ' / ' };
    const values = Object.entries(written).map(([key, value]) => {
      const { type = '', widget = '' } = fields[key]!;
      // Single values and lists are treated alike: a range of a and b becomes "a ~ b", a cascader
      // "a / b", and other lists are joined by "、". The type of the field is asked before its
      // widget.
      return [key, [value].flat().join(signs[type] ?? signs[widget] ?? '、')];
    });
    // `URLSearchParams` escapes the separators and the Chinese text. Nothing is typed on the
    // phone, so what is submitted comes from the address.
    await outside.goto(`${server.url}/#/share?sid=demo-form&${new URLSearchParams(values)}`);
    await button(outside, '提交').click();
    await outside.getByText('提交成功，谢谢！').waitFor();
    expect(records.all[0]!.data).toEqual(written);
  },
);
