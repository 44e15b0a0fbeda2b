import { KnowledgeBaseWorkspace } from './KnowledgeBaseWorkspace';

/** What the agents can look up for this user alone. */
export default function UserKnowledge() {
  return <KnowledgeBaseWorkspace scope="user" />;
}
