import { AILogo } from '../../../shell/ui/icons/pictures';

/** The assistant's sign before its name. */
export const AgentMark = () => <img className="chat-sdk-agent-mark" src={AILogo} alt="" />;
