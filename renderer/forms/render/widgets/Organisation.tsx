/*
 * Registers a picker for departments and one for people, both made by `pickers`, with `kind` as
 * the difference. `schema.props` decides whether several can be chosen and which departments are
 * allowed. For display, `idsOf` takes the ids out of the value and `joined` looks up their names.
 */
import type { Id } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import { idsOf, OrganisationNames, type OrganisationValue } from '../../../shell/ui/organisation/OrganisationNames';
import { OrganisationPicker } from '../../../shell/ui/organisation/OrganisationPicker';
import { plainDisplay } from '../displayValue';
import { type DisplayNames, registerWidget, type WidgetProps } from '../registry';

/** Only departments that the author has listed, if any. */
const allowedIn = ({ props }: WidgetProps['schema']): Id[] | undefined => {
  // An empty list under mode 'custom' is passed on as a list; without that mode or without a list
  // the result is undefined.
  const scope = props?.deptScope;
  return isRecord(scope) && scope.mode === 'custom' && Array.isArray(scope.departments) ? scope.departments : undefined;
};

/**
 * An id without a name stays in the text as an id: 3 and 7, with only 3 named 'Sales', give
 * "Sales, 7" in 'en-US'.
 */
const joined = (ids: string[], names: DisplayNames['userMap'], locale: DisplayNames['locale']) =>
  plainDisplay(ids.map((id) => names?.[id] ?? id).join(locale === 'en-US' ? ', ' : '、'));

/** Departments or people; `props.multiple` makes the value a list. */
const pickers = (kind: 'department' | 'member') => ({
  component({ value, onChange, readOnly, disabled, schema, id, placeholder, style }: WidgetProps<OrganisationValue>) {
    return (
      <OrganisationPicker
        kind={kind}
        multiple={schema.props?.multiple === true}
        allowed={allowedIn(schema)}
        disabled={disabled || readOnly}
        {...{ value, onChange, id, placeholder, style }}
      />
    );
  },
  readOnlyComponent: ({ value, schema }: WidgetProps<OrganisationValue>) => (
    <OrganisationNames kind={kind} value={value} multiple={schema.props?.multiple === true} />
  ),
});

registerWidget({
  widget: 'departmentPicker',
  ...pickers('department'),
  display: (value, _field, { deptNameMap, locale }) => joined(idsOf(value as OrganisationValue), deptNameMap, locale),
});
registerWidget({
  widget: 'employeePicker',
  ...pickers('member'),
  display: (value, _field, { userMap, locale }) => joined(idsOf(value as OrganisationValue), userMap, locale),
});
