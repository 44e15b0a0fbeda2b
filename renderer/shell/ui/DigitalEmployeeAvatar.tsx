/*
 * Shows an employee's picture through SkillIcon, or nothing without an employee. The name and the
 * measures are worked out by two exported helpers, so other code can show the same values. The
 * measures travel as inline style, which overrides what SkillIcon derives from its own size; the
 * caller's style comes last and wins over both.
 */
import type { CSSProperties } from 'react';
import { SkillIcon } from './SkillIcon';

interface Employee {
  id?: string | number;
  name?: string;
  nickname?: string;
  avatar?: string;
}

type AvatarSize = 'card' | 'detail' | 'small' | 'tiny' | (string & {}) | number;

const BOXES: Record<string, number> = { card: 44, detail: 40, small: 20, tiny: 16 };

interface DigitalEmployeeAvatarProps {
  employee?: Employee | null;
  size?: AvatarSize;
  className?: string;
  style?: CSSProperties;
}

export function DigitalEmployeeAvatar({ employee, size = 'card', className, style }: DigitalEmployeeAvatarProps) {
  if (!employee) return null;
  const displayName = getDigitalEmployeeDisplayName(employee);
  const { box, fontSize, borderRadius } = getDigitalEmployeeAvatarMetrics(size);
  return (
    <SkillIcon
      iconUrl={employee.avatar}
      displayName={displayName}
      name={String(employee.id || employee.name || displayName)}
      size="card"
      className={className}
      style={{ width: box, height: box, fontSize, borderRadius, ...style }}
    />
  );
}

export function getDigitalEmployeeDisplayName(employee?: Employee | null): string {
  // An empty nickname falls through to the name as well, because || skips empty text.
  return employee?.nickname || employee?.name || '';
}

export function getDigitalEmployeeAvatarMetrics(size: AvatarSize = 'card') {
  // A number is the box in pixels; an unknown name gets 44, as 'card' does.
  const box = typeof size === 'number' ? size : (BOXES[size] ?? 44);
  // Rounds to two decimals: 'tiny' gives box 16, font size 8 and radius 3.2.
  const share = (part: number) => Math.round(box * part * 100) / 100;
  return { box, fontSize: share(0.5), borderRadius: share(0.2) };
}
