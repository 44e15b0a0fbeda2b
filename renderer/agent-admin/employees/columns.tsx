/*
 * Builds the column definitions for a table of digital employees. Each cell is drawn from the
 * row's own record, so nothing is loaded here. The caller decides through `onOpen` whether the
 * name is a button or plain text, and the channels column leaves its counting to a small component
 * at the end.
 */
import { Tag } from 'antd';
import type { Say } from '../../locales/texts';
import type { DigitalEmployee } from '../../services/agent/people';
import { DigitalEmployeeAvatar } from '../../shell/ui/DigitalEmployeeAvatar';
import { StatusDot, StatusTag } from '../../shell/ui/list/StatusTag';
import type { DynamicColumn } from '../../shell/ui/table/columns';

type Translate = Say<'pages/digitalEmployees'>;

/**
 * Pairs the key of a text with the field of the record that is counted for it. The two differ for
 * knowledge, so neither can be derived from the other.
 */
const ABILITIES = [
  ['knowledge', 'knowledge_bases'],
  ['skills', 'skills'],
  ['connectors', 'connectors'],
] as const;

/** `onOpen` is absent for those who may not edit. */
export function employeeColumns(
  t: Translate,
  onOpen: ((employee: DigitalEmployee) => void) | undefined,
): DynamicColumn<DigitalEmployee>[] {
  return [
    {
      key: 'name',
      title: t('columns.employee'),
      dataIndex: 'name',
      width: 250,
      sorter: true,
      // The small line joins what is there of position and number: 'Clerk' and '7' give 'Clerk ·
      // 7', a number alone gives '7', and neither gives the text for not set.
      render: (name, employee) => (
        <div className="yqt-admin-person">
          <DigitalEmployeeAvatar employee={employee} size={36} />
          <div>
            {onOpen ? (
              <button type="button" className="yqt-admin-link" onClick={() => onOpen(employee)}>
                {name as string}
              </button>
            ) : (
              <strong>{name as string}</strong>
            )}
            <small>{[employee.position, employee.employee_no].filter(Boolean).join(' · ') || t('empty.notSet')}</small>
          </div>
        </div>
      ),
    },
    {
      key: 'status',
      title: t('columns.status'),
      dataIndex: 'status',
      width: 100,
      // Whatever is not exactly 'enabled', a missing status included, is shown as disabled. This
      // keeps the key of the text to one of two.
      render: (status) => (
        <StatusDot type={status === 'enabled' ? 'success' : 'idle'}>
          {t(`status.${status === 'enabled' ? 'enabled' : 'disabled'}`)}
        </StatusDot>
      ),
    },
    { key: 'role', title: t('columns.role'), dataIndex: 'role', width: 220 },
    {
      key: 'capabilities',
      title: t('columns.capabilities'),
      width: 250,
      // A list that the record leaves out counts as 0, so the three tags are there in every row.
      render: (_value, employee) => (
        <span className="yqt-admin-tags">
          {ABILITIES.map(([key, field]) => (
            <Tag key={key}>{t(`capabilities.${key}`, { count: employee[field]?.length ?? 0 })}</Tag>
          ))}
        </span>
      ),
    },
    {
      key: 'channels',
      title: t('columns.channels'),
      width: 340,
      // Bots carry their state in `enabled`, links and embedded apps in `is_active`; each is
      // reduced to a list of flags here so that one component can count them all.
      render: (_value, { channels = [], public_links = [], embed_apps = [] }) => (
        <span className="yqt-admin-tags">
          <Counted label={t('capabilities.channelLabel')} flags={channels.map(({ enabled }) => enabled)} t={t} />
          <Counted label={t('capabilities.publicLinkLabel')} flags={public_links.map((one) => one.is_active)} t={t} />
          <Counted label={t('capabilities.embedLabel')} flags={embed_apps.map((one) => one.is_active)} t={t} />
        </span>
      ),
    },
  ];
}

/** How many of a kind are on, and how many off. */
function Counted({ label, flags, t }: { label: string; flags: (boolean | undefined)[]; t: Translate }) {
  // A flag that is undefined counts as off: [true, undefined, false] gives 1 on and 2 off. One
  // that is on is enough for the success look.
  const on = flags.filter(Boolean).length;
  const off = flags.length - on;
  return (
    <StatusTag type={on ? 'success' : undefined}>
      {label} {t('capabilities.enabledShort', { count: on })} {t('capabilities.disabledShort', { count: off })}
    </StatusTag>
  );
}
