import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseSync } from 'vite';
import { projectFolder } from './console.mjs';

/** @typedef {ReturnType<typeof parseSource>} Source */

/**
 * @param {string} path from the project's folder, with "/"
 * @param {string} text
 */
export function parseSource(path, text) {
  const { program } = parseSync(path, text);
  return {
    path,
    program,
    /** Also what several tests share. */
    isTest:
      /\.(test|bench)\.tsx?$/.test(path) ||
      program.body.some((node) => node.type === 'ImportDeclaration' && node.source.value === 'vitest'),
    /** "path:line", which terminals turn into a link. */
    place: (/** @type {number} */ offset) => `${path}:${text.slice(0, offset).split('\n').length}`,
  };
}

/**
 * All sources under some folders of the project.
 * @param {string[]} folders
 */
export function readSources(folders) {
  return folders
    .flatMap((folder) => filesIn(folder, /\.(tsx?|mjs)$/))
    .map((path) => parseSource(path, readFileSync(join(projectFolder, path), 'utf8')));
}

/**
 * @param {string} folder
 * @param {RegExp} names
 * @returns {string[]}
 */
export function filesIn(folder, names) {
  return readdirSync(join(projectFolder, folder), { withFileTypes: true }).flatMap((entry) => {
    const path = `${folder}/${entry.name}`;
    if (entry.isDirectory()) return path === 'renderer/static' ? [] : filesIn(path, names);
    return names.test(entry.name) ? [path] : [];
  });
}
