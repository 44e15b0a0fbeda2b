/*
 * Draws the picture, heading and note above a new conversation, taking the selected digital
 * employee first and the selected agent otherwise.
 */
import { useTranslation } from 'react-i18next';
import type { DigitalEmployee } from '../../services/agent/people';
import { getDigitalEmployeeDisplayName } from '../../shell/ui/DigitalEmployeeAvatar';
import { AgentMark } from '../views/message/AgentMark';
import { EmployeeAvatar } from './AgentPicker';
import { usePageState } from './state/pageStore';

/** Who is there to talk to, at the top of a new conversation. */
export function Greeting() {
  const { t } = useTranslation('pages/dataApplication');
  const employee = usePageState((state) => state.selectedDigitalEmployee) as DigitalEmployee | null;
  // Ids are compared as text, so 7 and '7' match.
  const agent = usePageState((state) =>
    state.selectableAgents.find(({ id }) => String(id) === String(state.selectedAgentId)),
  );
  const name = employee ? getDigitalEmployeeDisplayName(employee) : agent?.name;
  // An employee's own welcome text wins; next comes a greeting with the name, then one without.
  // The note is for agents only.
  return (
    <div className="chat-sdk-greeting">
      {employee ? <EmployeeAvatar employee={employee} /> : <AgentMark />}
      <h1>{employee?.welcome_text || (name ? t('aiAgent.greetingBy', { name }) : t('aiAgent.greeting'))}</h1>
      {!employee && <p>{agent?.description ? String(agent.description) : t('aiAgent.greetingNote')}</p>}
    </div>
  );
}
