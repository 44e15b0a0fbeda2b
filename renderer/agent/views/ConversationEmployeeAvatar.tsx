/*
 * Draws the employee's avatar with a tooltip, or nothing without an employee.
 */
import { Tooltip } from 'antd';
import type { DigitalEmployeeInfo } from '../../services/agent';
import { DigitalEmployeeAvatar, getDigitalEmployeeDisplayName } from '../../shell/ui/DigitalEmployeeAvatar';
import './ConversationEmployeeAvatar.css';

/** The small picture of the digital employee with whom a conversation is held. */
export function ConversationEmployeeAvatar({
  employee,
  className,
}: {
  employee?: DigitalEmployeeInfo | null;
  className?: string;
}) {
  if (!employee) return null;
  const name = getDigitalEmployeeDisplayName(employee);
  // The tooltip adds the position when there is one, as in "name · position". The accessible label
  // is the name alone, on a span that counts as one image.
  return (
    <Tooltip title={employee.position ? `${name} · ${employee.position}` : name}>
      <span className={['chat-sdk-employee-avatar', className].filter(Boolean).join(' ')} role="img" aria-label={name}>
        <DigitalEmployeeAvatar employee={employee} size="tiny" />
      </span>
    </Tooltip>
  );
}
