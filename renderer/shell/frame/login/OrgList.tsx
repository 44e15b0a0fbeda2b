/*
 * Shows organisations as a list of buttons, each with the first letter of the name as its picture,
 * and a further entry at the end if children are given. Once mounted it moves the focus to its
 * first button, so the keyboard works at once.
 */
import { Avatar } from 'antd';
import { type ReactNode, useEffect, useRef } from 'react';
import type { OrgRecord } from '../../../services/account';
import { SvgArrow } from './icons';
import './orgList.css';

interface Props {
  orgs: OrgRecord[];
  onChoose(org: OrgRecord): void;
  /** A last entry of another kind. */
  children?: ReactNode;
}

export function OrgList({ orgs, onChoose, children }: Props) {
  const list = useRef<HTMLUListElement>(null);
  // The field that had the focus is gone.
  useEffect(() => list.current?.querySelector('button')?.focus(), []);
  return (
    <ul ref={list} className="yqt-org-list">
      {orgs.map((org) => (
        <li key={org.id}>
          <button type="button" onClick={() => onChoose(org)}>
            <Avatar shape="square">{org.name.slice(0, 1)}</Avatar>
            <span>{org.name}</span>
            <SvgArrow />
          </button>
        </li>
      ))}
      {children && <li>{children}</li>}
    </ul>
  );
}
