/*
 * Checks what a form learns of another form it links to: the fields that name a record, the
 * required links closed to visitors, the rights, and the printed name. Requests go to a fake
 * server whose answers each test lists itself. The import of the register module is needed for its
 * effect, as the last test renders the widget by its name.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { Id } from '../../contracts/widget';
import { fakeServer, printedTexts, show } from '../../shell/ui/testUi';
import { FormRender } from '../render/FormRender';
import { createFormInstance } from '../render/formInstance';
import { useItemPermission } from './itemPermission';
import './linked/register';
import { fieldsClosedToVisitors, parseSchemaFields, useLinkedFormSchema } from './linkedForm';

/**
 * Only the first two can name a record; the list of rows, the group and the divider must drop out.
 * The tags have no title, so their key is expected instead.
 */
const properties = {
  name: { type: 'string', title: '名称' },
  tags: { type: 'array', widget: 'multiSelect', enum: ['a'], enumNames: ['甲'] },
  rows: { type: 'array', items: { type: 'object', properties: {} } },
  place: { type: 'object', properties: { x: { type: 'string' } } },
  line: { type: 'void', widget: 'divider' },
};

// The schema may come as an object or as JSON text. Broken text and a missing schema give no
// fields rather than an error.
test.each([
  [{ type: 'object', properties }, ['名称', 'tags']],
  [JSON.stringify({ properties }), ['名称', 'tags']],
  ['{', []],
  [undefined, []],
])('the fields by which a record is known in %j', (config, titles) => {
  expect(parseSchemaFields(config).map(({ title }) => title)).toEqual(titles);
});

test('a link to a form says beforehand which required fields its visitors can not fill in', () => {
  const link = { type: 'string', widget: 'linkedFormPicker', title: '设备' };
  const rows = {
    type: 'array',
    items: { type: 'object', properties: { part: { ...link, title: '部件', required: true } } },
  };
  // The optional link is left out, and the required one inside the list's rows is found.
  expect(fieldsClosedToVisitors({ properties: { device: { ...link, required: true }, other: link, rows } })).toEqual([
    '设备',
    '部件',
  ]);
  expect(fieldsClosedToVisitors(undefined)).toEqual([]);
});

/**
 * Without an item the rights are asked for by form.
 */
function Probe({ form, enabled }: { form?: Id; enabled?: boolean }) {
  const { fields } = useLinkedFormSchema(form);
  const { can } = useItemPermission(undefined, { formId: form, enabled });
  return <p>{`${fields.length} fields, edit ${can('edit')}, delete ${can('delete')}`}</p>;
}

test('rights and fields of a form come from the server, and without an answer there are none', async () => {
  // The rights come as a list here: "edit" is in it, "delete" is not, and "see" is none of the
  // known actions.
  const calls = fakeServer({
    'GET /api/yqt/form/7/': () => ({ id: 7, name: '', config: JSON.stringify({ properties }) }),
    'GET /api/yqt/permissions/form/7/': () => ({ data: { operations: ['see', 'edit'] } }),
  });
  show(<Probe form={7} />);
  await expect.element(page.getByText('2 fields, edit true, delete false')).toBeVisible();
  show(<Probe form={8} />);
  await expect.element(page.getByText('0 fields, edit false, delete false')).toBeVisible();
  const before = calls.length;
  // Switched off and without a form, the probe allows everything and must not add a request.
  show(<Probe enabled={false} />);
  await expect.element(page.getByText('0 fields, edit true, delete true')).toBeVisible();
  expect(calls).toHaveLength(before);
});

test('a form prints a linked record as it shows it', async () => {
  const level = { type: 'string', widget: 'select', enum: ['opt_1'], enumNames: ['重点客户'] };
  fakeServer({ 'GET /api/yqt/form/9/': () => ({ id: 9, name: '', config: { properties: { level } } }) });
  const props = { linkedForm: { formId: 9, displayField: 'level' } };
  const form = createFormInstance();
  // The link already holds its level, so only the schema of form 9 has to be fetched to turn
  // "opt_1" into its label.
  form.setValues({ customer: { id: '7', level: 'opt_1' } });
  const customer = { type: 'string', title: '客户', widget: 'linkedFormPicker', props } as const;
  show(<FormRender form={form} schema={{ type: 'object', properties: { customer } }} toolbar />);
  await expect.element(page.getByText('重点客户')).toBeVisible();
  const printed = printedTexts();
  await page.getByRole('button', { name: '打印' }).click();
  // Polled, since the printed text need not be there right after the click.
  await expect.poll(() => printed[0]).toContain('重点客户');
});
