import { KnowledgeBaseWorkspace } from './KnowledgeBaseWorkspace';

/** What all agents of the organisation can look up. */
export default function OrganisationKnowledge() {
  return <KnowledgeBaseWorkspace scope="org" />;
}
