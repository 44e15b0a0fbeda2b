/*
 * Lets an author pick the report or form that a link opens. The choice is written to the
 * surrounding form as four fields at once, and the kind is read back from there to find the
 * matching option. A second picker, shown once people are known, narrows the reports to those that
 * the chosen person may see; forms stay on offer regardless.
 */
import { FormOutlined } from '@ant-design/icons';
import { Flex, type FormInstance, Select, Spin } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { SvgAssReport, SvgSheetReport } from '../../shell/ui/icons';
import { readReportsOf, usePeople } from '../../shell/ui/organisation/people';
import { viewedKind } from '../../shell/ui/viewers';
import { filterOption, formValue, type LinkTargetChoice } from './linkChoices';

/** Picture and name of a kind of target. */
export function getTargetTypeMeta(type: number | string | undefined) {
  // Tested before the number, because Number('form') is NaN. The labels returned here are
  // translation keys, which the component translates.
  if (type === 'form') return { icon: <FormOutlined />, label: 'tianbaobiaodan' } as const;
  if (viewedKind({ type: Number(type) }) === 'spreadsheet') {
    return { icon: <SvgSheetReport width={16} height={16} />, label: 'dianzibiaoge' } as const;
  }
  return { icon: <SvgAssReport />, label: 'bibaobiao' } as const;
}

interface TargetSelectProps {
  form: FormInstance;
  targets: readonly LinkTargetChoice[];
  /** From the form. */
  value?: Id;
  id?: string;
}

/** The report or form to which a link leads. With it come its kind, name and version. */
export function TargetSelect({ form, targets, value, id }: TargetSelectProps) {
  const { t } = useTranslation('components/penetration');
  const [reader, setReader] = useState<Id>();
  const isForm = form.getFieldValue('reportType') === 'form';
  // Has to equal the `value` of an option: report 9001 becomes "9001", form 701 becomes
  // "form:701", so equal ids of both kinds stay apart. Empty values become undefined, which lets
  // the placeholder show. If no option matches, the label falls back to the stored report name and
  // then to this key.
  const shown = value === undefined || value === '' ? undefined : isForm ? formValue(value) : String(value);
  const { people } = usePeople();
  const readers = useMemo(() => [...(people ?? [])], [people]);
  /** What the chosen person may see. */
  const seen = useLoaded(reader, readReportsOf);
  // True only until the first answer for the chosen person. Meanwhile just the forms are listed.
  // If reading ends without a value, the list is not narrowed and offers every target.
  const isReading = reader !== undefined && !seen.value && seen.loading;
  const options = useMemo(
    () =>
      targets.map((target) => {
        const { icon, label } = getTargetTypeMeta(target.type);
        return { ...target, icon, kind: t(label) };
      }),
    [targets, t],
  );

  // Clearing the select calls this without a target: id, kind and name become undefined and the
  // version returns to 1. All four are set together so that the kind never belongs to an earlier
  // target.
  function choose(target?: LinkTargetChoice): void {
    form.setFieldsValue({
      reportId: target?.reportId,
      reportType: target?.type,
      reportName: target?.name,
      version: target?.version ?? 1,
    });
    // Setting values from code doesn't validate them, so an old message would stay on the field.
    // The form shows a failure itself; the rejection is caught only to keep it from surfacing as
    // unhandled.
    void form.validateFields(['reportId']).catch(() => {});
  }
  return (
    <Flex gap="small">
      {readers.length > 0 && (
        <Select
          allowClear
          showSearch={{
            // The input is trimmed and lowercased before the comparison, so " Li" finds a
            // `searchText` that contains "li".
            filterOption: (input, person) => Boolean(person?.searchText.includes(input.trim().toLowerCase())),
          }}
          aria-label={t('kejianyonghu')}
          placeholder={t('kejianyonghu')}
          style={{ width: 160 }}
          popupMatchSelectWidth={false}
          options={readers}
          fieldNames={{ label: 'label', value: 'id' }}
          loading={isReading}
          value={reader}
          onChange={setReader}
        />
      )}
      <Select
        id={id}
        allowClear
        showSearch={{ filterOption: (input, option) => option !== undefined && filterOption(input, option) }}
        style={{ flex: 1, minWidth: 0 }}
        placeholder={t('qingxuanzemubiao')}
        loading={isReading}
        notFoundContent={isReading ? <Spin size="small" /> : undefined}
        options={
          isReading || seen.value
            ? options.filter(({ type, value: key }) => type === 'form' || seen.value?.has(key))
            : options
        }
        optionRender={({ data }) => (
          <Flex gap="small" align="center" title={data.kind}>
            {data.icon}
            {data.label}
          </Flex>
        )}
        labelRender={({ label }) => label ?? form.getFieldValue('reportName') ?? shown}
        value={shown}
        onChange={(_key, option) => choose(option as LinkTargetChoice | undefined)}
      />
    </Flex>
  );
}
