/*
 * Turns ids of departments or people into names for display, by way of the shared name maps.
 * `idsOf` first brings each accepted form of value to a list of texts, and the picker uses it too,
 * so both agree on what counts as empty.
 */
import { ApartmentOutlined, UserOutlined } from '@ant-design/icons';
import { Tag } from 'antd';
import type { Id } from '../../../contracts/widget';
import { listOf } from '../../../kernel/records';
import { useSharedDeptNameMap, useSharedUserMap } from './SharedDataProvider';
import './organisation.css';

export type OrganisationKind = 'department' | 'member';
export type OrganisationValue = Id | readonly Id[] | null | undefined;

/**
 * Filters by comparison and not by truthiness: an id of 0 stays and becomes "0".
 */
export const idsOf = (value: OrganisationValue): string[] =>
  listOf(value)
    .filter((id) => id !== '' && id !== null && id !== undefined)
    .map(String);

interface OrganisationNamesProps {
  kind: OrganisationKind;
  value: OrganisationValue;
  /** Shows each as a tag; otherwise only the first, as text. */
  multiple?: boolean;
}

/** Departments or people by name. Below a `SharedDataProvider`. */
export function OrganisationNames({ kind, value, multiple }: OrganisationNamesProps) {
  // Both hooks run whatever the kind is, as the order of hooks may not change between renders.
  const people = useSharedUserMap();
  const departments = useSharedDeptNameMap();
  const ids = idsOf(value);
  // An id without a name in the map is shown as it is.
  const nameOf = (id = '') => (kind === 'member' ? people : departments)[id] ?? id;
  if (!ids.length) return <>-</>;
  if (!multiple) return <>{nameOf(ids[0])}</>;
  const icon = kind === 'member' ? <UserOutlined /> : <ApartmentOutlined />;
  return (
    <span className="yqt-organisation-names">
      {ids.map((id) => (
        <Tag key={id} icon={icon}>
          {nameOf(id)}
        </Tag>
      ))}
    </span>
  );
}
