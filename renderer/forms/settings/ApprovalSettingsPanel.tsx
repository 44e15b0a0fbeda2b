/*
 * Edits whether the records of a form need approval, by whom and under which policy. The panel
 * holds no state and passes each change up as a new record. `ApproverPicker` is rendered inside
 * `SharedDataProvider` and takes the names of people and departments from its shared maps. It
 * turns the stored approvers into ids for the picker, and picked ids back into entries with names.
 */
import { Button, Form, Radio, Switch } from 'antd';
import { useTranslation } from 'react-i18next';
import type { TextIn, TextKey } from '../../locales/texts';
import { OrganisationPicker } from '../../shell/ui/organisation/OrganisationPicker';
import {
  SharedDataProvider,
  useSharedDeptNameMap,
  useSharedUserMap,
} from '../../shell/ui/organisation/SharedDataProvider';
import type { PanelProps } from './AiSettingsPanel';
import { toApproverOption } from './approvers';
import type { ApprovalSettings } from './records';

/** Whether records are approved, and by whom. */
export function ApprovalSettingsPanel({ settings, onChange, onSave, saving }: PanelProps<ApprovalSettings>) {
  const { t } = useTranslation('pages/formDesigner');
  const { mode, approverType, approvePolicy, approvers } = settings;
  // Settings that change together must go into one call, as when a new approver type also empties
  // `approvers`. Two calls in a row would both start from the same `settings`, and the second
  // would undo the first.
  const set = (change: Partial<ApprovalSettings>) => onChange({ ...settings, ...change });
  // `Name` ties a group to its own texts: 'policies' with 'any' gives the label
  // `approval.policies.any`. The cast is there because the key is put together from parts.
  const choices = <Name extends string>(name: Name, values: TextIn<'pages/formDesigner', `approval.${Name}`>[]) =>
    values.map((value) => ({ value, label: t(`approval.${name}.${value}` as TextKey<'pages/formDesigner'>) }));
  // Any mode but 'none' counts as on. Switching off changes the mode alone, so the approvers and
  // the policy are kept.
  const isOn = mode !== 'none';
  return (
    <Form layout="vertical" component="div">
      <Form.Item label={t('approval.enabled')} layout="horizontal">
        <Switch checked={isOn} onChange={(next) => set({ mode: next ? 'simple' : 'none' })} />
      </Form.Item>
      {isOn && (
        <>
          <Form.Item label={t('approval.by')}>
            <Radio.Group
              value={approverType}
              options={choices('type', ['member', 'department'])}
              onChange={({ target }) => set({ approverType: target.value, approvers: [] })}
            />
          </Form.Item>
          <Form.Item label={t('approval.approvers')}>
            <SharedDataProvider>
              <ApproverPicker
                key={approverType}
                {...{ approverType, approvers }}
                onChange={(next) => set({ approvers: next })}
              />
            </SharedDataProvider>
          </Form.Item>
          <Form.Item label={t('approval.policy')}>
            <Radio.Group
              value={approvePolicy}
              options={choices('policies', ['any', 'all'])}
              onChange={({ target }) => set({ approvePolicy: target.value })}
            />
          </Form.Item>
        </>
      )}
      <Button type="primary" loading={saving} onClick={() => onSave(settings)}>
        {t('common:baocun')}
      </Button>
    </Form>
  );
}

interface ApproverPickerProps extends Pick<ApprovalSettings, 'approverType' | 'approvers'> {
  onChange(approvers: ApprovalSettings['approvers']): void;
}

/**
 * Its `key` is the approver type, so a change of type mounts it anew and nothing is carried over
 * from the other kind.
 */
function ApproverPicker({ approverType, approvers, onChange }: ApproverPickerProps) {
  const { t } = useTranslation('pages/formDesigner');
  const isMember = approverType === 'member';
  const people = useSharedUserMap();
  const departments = useSharedDeptNameMap();
  const names = isMember ? people : departments;
  // Entries that give no option are left out of the picker. The labels also help to name what is
  // picked: the shared map comes first, then the label known so far, then the id itself. Clearing
  // the picker gives an empty list.
  const known = approvers.map((item) => toApproverOption(item, approverType)).filter((option) => option !== undefined);
  return (
    <OrganisationPicker
      kind={isMember ? 'member' : 'department'}
      multiple
      aria-label={t('approval.approvers')}
      value={known.map(({ value }) => value)}
      onChange={(ids) =>
        onChange(
          [ids ?? []].flat().map((id) => ({
            id,
            name: names[id] ?? known.find(({ value }) => value === id)?.label ?? id,
          })),
        )
      }
    />
  );
}
