/** The entry that was opened last: the portal begins with it again, until the logout. */
import type { PortalEntry } from '../../../services/portal';
import { onOrganisationSwitch } from '../../../shell/core/session';
import { storage } from '../../../shell/core/storage';

type LastReport = Pick<PortalEntry, 'id' | 'name' | 'type'>;

const KEY = 'lastReport';

export const getLastReport = () => storage.getJSON<LastReport>(KEY) ?? undefined;

export const setLastReport = ({ id, name, type }: LastReport) => storage.setJSON(KEY, { id, name, type });

onOrganisationSwitch(() => storage.remove(KEY));
