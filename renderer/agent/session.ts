/** The agent area's steps at login, logout and a switch of organisation. The page's entry imports this module. */
import './composer/drafts'; // what was begun goes with a logout also when nobody has opened the agents since
import { onLogin, onLogout, onOrganisationSwitch } from '../shell/core/session';
import { disposeAllChatStreamManagers } from './core/managers';
import { clearAIAgentCache, markAIAgentSessionDisposed } from './core/pageCache';

onLogout(disposeAllChatStreamManagers);
onLogout(clearAIAgentCache);
onLogout(() => markAIAgentSessionDisposed());
onLogin(() => markAIAgentSessionDisposed(false));

// Conversations belong to an organisation.
onOrganisationSwitch(disposeAllChatStreamManagers);
onOrganisationSwitch(clearAIAgentCache);
