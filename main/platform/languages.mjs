/**
 * The user's languages as a browser names them. On Linux an installed browser often brings English only and would tell
 * its pages so; a system that names no language gets the client's own. The command of the demo asks as well, so that this
 * is plain JavaScript.
 * @param {NodeJS.ProcessEnv} environment
 * @returns {string}
 */
export function userLanguages(environment) {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = environment;
  const names = (LANGUAGE || LC_ALL || LC_MESSAGES || LANG || '')
    .split(':')
    .map((name) => name.replace(/[.@].*$/, '').replace('_', '-'))
    .filter((name) => /^[a-z]{2,3}(?:-[A-Z]{2})?$/.test(name));
  const known = names.flatMap((name) => [name, ...name.split('-', 1)]);
  return [...new Set(known.length ? known : ['zh-CN', 'zh'])].join(',');
}
