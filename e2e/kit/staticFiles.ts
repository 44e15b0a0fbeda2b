import regionsUrl from '../../renderer/static/jsonData/amapGaoDe.json?url';

/** Where pages find `renderer/static` while they run from sources, as in tests and in the gallery. */
export const staticPath = regionsUrl.replace(/\/jsonData\/.*/, '');
