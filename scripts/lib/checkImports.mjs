import { posix } from 'node:path';
import { Visitor } from 'vite';
import { adviceFor, features, folders, packageRules, pageData, testHelpers } from '../importRules.mjs';

/**
 * Holds every import against the table in importRules.mjs.
 * @param {import('./sources.mjs').Source[]} sources
 * @returns {string[]} what is wrong, a line each
 */
export function checkImports(sources) {
  /** @type {string[]} */
  const problems = [];
  /** @type {Map<string, Map<string, string>>} which feature uses which, and where */
  const uses = new Map(features.map((feature) => [feature, new Map()]));

  for (const source of sources) {
    const row = rowOf(source.path);
    if (!row) {
      problems.push(`${source.path}: its folder has no row in scripts/importRules.mjs. Add one.`);
      continue;
    }
    for (const { name, offset } of importsOf(source)) {
      const place = source.place(offset);
      const problem = name.startsWith('.') ? ownImport(source, row, name) : packageImport(source, row, name);
      if (problem) problems.push(`${place} imports ${name}. ${problem}`);
      const used = name.startsWith('.') && features.find((feature) => isIn(targetOf(source.path, name), feature));
      if (used && used !== row && !source.isTest) uses.get(row)?.set(used, place);
    }
  }
  return [...problems, ...circles(uses)];
}

/**
 * @param {import('./sources.mjs').Source} source
 * @param {string} row
 * @param {string} name
 */
function ownImport(source, row, name) {
  const target = targetOf(source.path, name);
  const allowed = [row, ...(folders[row] ?? []), ...(source.isTest ? testHelpers : [])];
  if (row.startsWith('renderer/')) allowed.push(...pageData);
  // A folder inside another's row has a row of its own, so only names that are no row cover all that lies in them.
  const isAllowed =
    allowed.includes(rowOf(target) ?? '') ||
    allowed.some((folder) => !folders[folder] && isIn(target, folder)) ||
    // The parts of an engine are tested together.
    (source.isTest && isIn(target, outermostRowOf(row)));
  if (!isAllowed) return `${row} may import only ${(folders[row] ?? []).join(', ') || 'itself'}. ${adviceFor(row)}`;
  const face = features.find((feature) => feature !== row && isIn(target, feature));
  if (face && features.includes(row) && !source.isTest && target !== face && target !== `${face}/index`) {
    return `Other features see only the index.ts of ${face}: export it there.`;
  }
  return undefined;
}

/**
 * @param {import('./sources.mjs').Source} source
 * @param {string} row
 * @param {string} name
 */
function packageImport(source, row, name) {
  if (source.isTest) return undefined;
  return packageRules.find(({ packages, notIn }) => packages.test(name) && notIn.includes(row))?.instead;
}

/** @param {Map<string, Map<string, string>>} uses */
function circles(uses) {
  /** @type {string[]} */
  const found = [];
  for (const start of uses.keys()) {
    const path = wayBack(uses, start, start, [start]);
    // Each circle is told once, from its first feature on.
    if (path?.every((feature) => start <= feature)) {
      found.push(
        `${path.join(' -> ')} use each other in a circle (${uses.get(start)?.get(path[1] ?? start)}). Let one of them offer a registry that the other fills.`,
      );
    }
  }
  return found;
}

/**
 * @param {Map<string, Map<string, string>>} uses
 * @param {string} from
 * @param {string} goal
 * @param {string[]} path
 * @returns {string[] | undefined}
 */
function wayBack(uses, from, goal, path) {
  for (const next of uses.get(from)?.keys() ?? []) {
    if (next === goal) return [...path, goal];
    const rest = path.includes(next) ? undefined : wayBack(uses, next, goal, [...path, next]);
    if (rest) return rest;
  }
  return undefined;
}

/** @param {import('./sources.mjs').Source} source */
function importsOf({ program }) {
  /** @type {{ name: string, offset: number }[]} */
  const found = [];
  const add = (/** @type {{ source: unknown }} */ node) => {
    const literal = /** @type {{ value?: unknown, start: number } | null} */ (node.source);
    if (typeof literal?.value === 'string') found.push({ name: literal.value, offset: literal.start });
  };
  new Visitor({
    ImportDeclaration: add,
    ExportAllDeclaration: add,
    ExportNamedDeclaration: add,
    ImportExpression: add,
    TSImportType: add,
  }).visit(program);
  return found;
}

/**
 * @param {string} path
 * @param {string} name
 */
const targetOf = (path, name) =>
  posix.join(posix.dirname(path), name.replace(/\?.*$/, '')).replace(/\.(tsx?|mjs)$|\/$/, '');

const rows = Object.keys(folders).sort((a, b) => b.length - a.length);
/** @param {string} path */
function rowOf(path) {
  // A test belongs to the row of the file beside it.
  const bare = path.replace(/(\.page)?(\.(test|bench))?\.(tsx?|mjs)$/, '');
  return rows.find((row) => isIn(bare, row));
}
const outermostRowOf = (/** @type {string} */ row) => rows.findLast((outer) => isIn(row, outer)) ?? row;
const isIn = (/** @type {string} */ path, /** @type {string} */ folder) =>
  path === folder || path.startsWith(`${folder}/`);
