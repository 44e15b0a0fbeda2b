import { i18n } from '../../shell/core/translations';
import { AIAgent } from './AIAgent';
import { FirstAnswer } from './FirstAnswer';

// With its texts at hand, the page shows in one step.
await i18n.loadNamespaces(['pages/dataApplication', 'components/agentChat', 'components/agentArtifacts']);

export default function AgentPage() {
  return (
    <>
      <AIAgent />
      <FirstAnswer />
    </>
  );
}
