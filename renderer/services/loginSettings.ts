import { http, YBI_BASE } from '../shell/core/service';

/** Only the fields that have changed. A picture is a data URL, or null to take it away. `getLoginSettings` reads them. */
export const saveLoginSettings = (changes: object) => http.put(`${YBI_BASE}/login_settings/`, changes);
