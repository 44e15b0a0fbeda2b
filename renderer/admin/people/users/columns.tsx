/*
 * Describes the columns of the user table: the row field behind each, its heading and its width.
 * Most fields appear as they stand; the authorisation type and the status have render functions
 * that choose a look from the raw value.
 */
import type { Say } from '../../../locales/texts';
import { StatusDot, StatusTag } from '../../../shell/ui/list/StatusTag';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { ANALYSIS_USER, type UserRow } from '../userRequest';

export const userColumns = (t: Say<['pages/userManagement', 'common']>): DynamicColumn<UserRow>[] => [
  { key: 'username', title: t('field.username'), dataIndex: 'username', width: 140, sorter: true },
  { key: 'realname', title: t('field.realname'), dataIndex: 'realname', width: 100, sorter: true },
  { key: 'deptStr', title: t('field.departments'), dataIndex: 'deptStr', width: 140 },
  { key: 'groupsStr', title: t('field.roles'), dataIndex: 'groupsStr', width: 130 },
  { key: 'mobile', title: t('field.mobile'), dataIndex: 'mobile', width: 130 },
  { key: 'email', title: t('field.email'), dataIndex: 'email', width: 190 },
  { key: 'sourceStr', title: t('source'), dataIndex: 'sourceStr', width: 110 },
  {
    key: 'authTypeStr',
    title: t('auth.type'),
    dataIndex: 'authTypeStr',
    width: 130,
    // The label comes from authTypeStr but the look from yqt_type, so the two fields of a row must
    // agree.
    render: (text, { yqt_type }) => (
      <StatusTag type={yqt_type === ANALYSIS_USER ? 'info' : undefined}>{text as string}</StatusTag>
    ),
  },
  {
    key: 'is_active',
    title: t('field.status'),
    dataIndex: 'is_active',
    width: 90,
    // A missing is_active is falsy and therefore reads as inactive.
    render: (isActive) => (
      <StatusDot type={isActive ? 'success' : undefined}>{t(isActive ? 'state.active' : 'state.inactive')}</StatusDot>
    ),
  },
];
