/*
 * Compares the rewritten script text with what is expected, character for character, so spacing
 * and semicolons count too. Nothing is evaluated here.
 */
import { expect, test } from 'vitest';
import { globalScript, moduleScript } from './pageScripts';

// Declarations at the top level become var; the const inside the arrow function and the one in the
// loop head keep their scope. Code that can't be parsed comes back unchanged.
test.each([
  ['const a = 1, b = () => { const c = 2; };', 'var a = 1, b = () => { const c = 2; };'],
  ['// let\nlet { x } = y;\nfunction f() {}\nvar z;', '// let\nvar { x } = y;\nfunction f() {}\nvar z;'],
  ['class A extends B { m() {} }\n(1)', 'var A = class A extends B { m() {} };\n(1)'],
  ['for (const a of b) {}', 'for (const a of b) {}'],
  ['const broken =', 'const broken ='],
])('%j is known to the whole page', (code, script) => {
  expect(globalScript(code)).toBe(script);
});

// Imports move to the front, even when they stand last in the code.
test.each([
  [
    `export const sum = a + two;\nimport a, { two, 'b c' as d } from "./a.js";`,
    `const { default: a, two: two, 'b c': d } = await import("./a.js");const sum = a + two;\n`,
  ],
  [
    `import e, * as all from './e.js';import './f.js';`,
    `const all = await import('./e.js');const { default: e } = all;await import('./f.js');`,
  ],
  ['await 1;', 'await 1;'],
  ['export default function f() {}\nexport { f, f as g };f()', 'function f() {}\nf()'],
  ['const a = 1\nexport default () => a;', 'const a = 1\n;(() => a);'],
])('the module %j finds what it imports, and exports nothing', (code, script) => {
  expect(moduleScript(code)).toBe(`(async () => {${script}\n})()`);
});
