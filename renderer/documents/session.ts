import { onLogin, onLogout, onOrganisationSwitch } from '../shell/core/session';
import { clearHtmlBiQueryCache } from './html-bi/queries/client';

/** The next user sees no rows of the last one. */
for (const follow of [onLogin, onLogout, onOrganisationSwitch]) follow(() => clearHtmlBiQueryCache());
