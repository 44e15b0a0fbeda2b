/** What a form stores of what people write, and what filters, rules and exports make of it, for each kind of field. */
import { pick } from '../../../e2e/kit/plainFigures';
import type { FormField, FormSchema } from '../../../renderer/contracts/form';
import { fieldsOf } from '../../../renderer/forms/data/model/fields';
import { fitCondition, getFilterMode, getFilterOperators } from '../../../renderer/forms/data/model/filters';
import { itemMatches } from '../../../renderer/forms/data/model/itemFilter';
import { exportedValue } from '../../../renderer/forms/data/table/exportRecords';
import { validateFormDataWithRegularRules } from '../../../renderer/forms/data/validation/regular';
import { displayValue } from '../../../renderer/forms/render/displayValue';
import '../../../renderer/forms/render/widgets';
import { toStoredValue } from '../../../renderer/forms/render/values/storedValue';
import { REGULAR_OPERATORS } from '../../../renderer/forms/settings/records';
import { everyWidgetForm } from '../../../sample-server/data/forms/everyWidget';
import { comparison } from '../Comparison';
import { VALUES } from '../values';

/**
 * The fields under `free` are the kinds compared, and their names are the names of all four
 * comparisons below.
 */
const fields = everyWidgetForm.schema.properties.free!.properties!;
/**
 * The first sample record, looked up by the same names as `fields`.
 */
const stored = everyWidgetForm.records(new Date())[0]!.free as Record<string, unknown>;
const people = { userMap: { 101: '赵敏', 102: '王芳' }, deptNameMap: { 13: '财务部', 14: '采购、仓储部' } };
/**
 * Split at the plain comma, so no text here may hold one itself: `红、绿` and `赵敏、王芳` use `、` and
 * stay whole, each as one written value.
 */
const written = '红,红、绿,华东 / 上海,赵敏,赵敏、王芳,财务部,08:30 ~ 17:30,2026-01-05 ~ 2026-02-01'.split(',');
/**
 * Each field stands alone in its schema under the key `f`. The conditions, rules and form data
 * below have to use that key too.
 */
const formOf = (field: FormField): FormSchema => ({ type: 'object', properties: { f: field } });
/**
 * Goes through `fieldsOf` because filters, rules and exports ask for a record field with its
 * `dataType`, not for the bare schema.
 */
const recordField = (name: string) => fieldsOf(formOf(fields[name]!))[0]!;
const names = () => Object.keys(fields);
/**
 * The field's own sample value is one candidate among the general ones, so values that do not suit
 * the field come up as well.
 */
const valueFor = (name: string) => pick([stored[name], ...VALUES]);

export default {
  'written values in forms': comparison({
    names,
    times: 150,
    input: () => ({ written: pick([...VALUES, ...written]) }),
    output: ({ written: text }, name) => toStoredValue(recordField(name), text, people),
  }),

  'values of forms as they show': comparison({
    names,
    times: 150,
    input: (name) => ({ value: valueFor(name) }),
    output: ({ value }, name) => ({
      shown: displayValue(fields[name]!, value, people),
      exported: exportedValue(recordField(name), value, people),
    }),
  }),

  'filters of form records': comparison({
    names,
    times: 300,
    input: (name) => {
      const field = recordField(name);
      // Operators come from what the field's data type and filter mode offer, while the compared
      // value may be of any sort.
      const operator = pick(getFilterOperators(field.dataType, getFilterMode(field)));
      return { value: valueFor(name), operator, compared: valueFor(name) };
    },
    // `fitCondition` adapts the condition to the field before `itemMatches` sees it, so the output
    // covers both together.
    output: ({ value, operator, compared }, name) =>
      itemMatches(value, fitCondition({ field: 'f', operator, value: compared }, [recordField(name)])),
  }),

  'rules of forms': comparison({
    names,
    times: 300,
    input: (name) => {
      // Rules have an operator table of their own, by data type, apart from that of filters.
      const operator = pick(REGULAR_OPERATORS[recordField(name).dataType]);
      return { value: valueFor(name), operator, compared: valueFor(name) };
    },
    output: ({ value, operator, compared }, name) => {
      const regularRules = [{ id: '1', field: 'f', operator, value: compared }];
      const rules = { 'x-form-extensions': { validation: { regularEnabled: true, regularRules } } };
      const schema = { ...formOf(fields[name]!), ...rules };
      // An empty list of problems gives true. Only the number counts, so keys are handed back as
      // they are instead of being turned into messages.
      return validateFormDataWithRegularRules(schema, { f: value }, (key) => key, people).length === 0;
    },
  }),
};
