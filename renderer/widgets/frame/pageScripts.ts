import { type ImportDeclaration, type Program, parse } from 'acorn';
import { listen } from '../base/events';
import { RESTING, STILL_ATTRIBUTE } from './frameDocument';
import { pageElements } from './pageMarkup';

/**
 * A script for `eval`, after which the whole page knows what it declares, as it would after a script element. What can't
 * be read stays as it is: whoever runs it hears why.
 */
export function globalScript(code: string): string {
  let program: Program;
  try {
    program = parse(code, { ecmaVersion: 'latest' });
  } catch {
    return code;
  }
  let script = '';
  let end = 0;
  for (const node of program.body) {
    const { start } = node;
    if (node.type === 'ClassDeclaration') {
      script += `${code.slice(end, start)}var ${node.id.name} = ${code.slice(start, node.end)};`;
      end = node.end;
    } else if (node.type === 'VariableDeclaration' && node.kind !== 'var') {
      script += `${code.slice(end, start)}var`;
      end = start + node.kind.length;
    }
  }
  return script + code.slice(end);
}

/** The script of a module for `eval`: what it imports comes first, and nobody imports from it. */
export function moduleScript(code: string): string {
  let program: Program;
  try {
    program = parse(code, { ecmaVersion: 'latest', sourceType: 'module' });
  } catch {
    return code;
  }
  let imports = '';
  let script = '';
  let end = 0;
  for (const node of program.body) {
    if (node.type === 'ImportDeclaration') {
      imports += importOf(node);
      script += code.slice(end, node.start);
      end = node.end;
    } else if (node.type === 'ExportNamedDeclaration') {
      script += code.slice(end, node.start);
      end = node.declaration?.start ?? node.end;
    } else if (node.type === 'ExportDefaultDeclaration') {
      const { type, start, end: last } = node.declaration;
      const isNamed = (type === 'FunctionDeclaration' || type === 'ClassDeclaration') && node.declaration.id;
      script += code.slice(end, node.start) + (isNamed ? '' : `;(${code.slice(start, last)});`);
      end = isNamed ? start : node.end;
    }
  }
  return `(async () => {${imports}${script}${code.slice(end)}\n})()`;
}

function importOf({ source, specifiers }: ImportDeclaration): string {
  const module = `await import(${source.raw});`;
  const all = specifiers.find(({ type }) => type === 'ImportNamespaceSpecifier');
  const named = specifiers.flatMap((one) => {
    if (one.type === 'ImportDefaultSpecifier') return `default: ${one.local.name}`;
    if (one.type === 'ImportNamespaceSpecifier') return [];
    const { imported } = one;
    return `${imported.type === 'Identifier' ? imported.name : imported.raw}: ${one.local.name}`;
  });
  const names = named.length ? `const { ${named.join(', ')} } = ` : '';
  return all ? `const ${all.local.name} = ${module}${names && `${names}${all.local.name};`}` : names + module;
}

/** Runs the scripts of a page whose policy lets none run by itself, in their order. The first script is always ours. */
export function runPageScripts(): void {
  if (document.scripts[0]?.hasAttribute(STILL_ATTRIBUTE)) return;
  adoptHandlers(document);
  new MutationObserver((changes) => {
    for (const node of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (node instanceof Element) adoptHandlers(node);
    }
  }).observe(document, { childList: true, subtree: true });
  tellLateListeners();
  for (const element of document.querySelectorAll('script')) {
    const { type, text } = element;
    if (type !== RESTING.type) continue;
    if (element.getAttribute(RESTING.ownType) === 'module') run(moduleScript(text));
    else runAt(element, globalScript(text));
  }
}

/**
 * A module runs when all that it imports is there. A browser keeps these events back until then; here they may have passed,
 * and whoever begins to listen is told at once.
 */
function tellLateListeners(): void {
  const passed = new Set<string>();
  for (const type of ['DOMContentLoaded', 'load'] as const) listen(window, type, () => passed.add(type));
  for (const target of [document, window] as EventTarget[]) {
    const add = target.addEventListener.bind(target);
    target.addEventListener = (type, listener, options) => {
      add(type, listener, options);
      if (!passed.has(type) || (type === 'load' && target === document)) return;
      const late = new EventTarget();
      late.addEventListener(type, listener);
      queueMicrotask(() => late.dispatchEvent(new Event(type)));
    };
  }
}

/** Under another name it runs a script for the whole page, and not as a part of the function that calls it. */
// biome-ignore lint/security/noGlobalEval: the page has no other way to run its scripts, and its frame is made for them
const evaluate = eval;

/** It finds itself, and writes where it stands. The page is read by now: the browser would begin a new one for that text. */
function runAt(element: HTMLScriptElement, script: string): void {
  const write = (...texts: string[]) => element.before(pageElements(texts.join('')));
  const own = { currentScript: element, write, writeln: write };
  for (const [name, value] of Object.entries(own)) Object.defineProperty(document, name, { value, configurable: true });
  run(script);
  for (const name of Object.keys(own)) Reflect.deleteProperty(document, name);
}

function run(script: string): void {
  try {
    evaluate(script);
  } catch (error) {
    reportError(error);
  }
}

/** What stands in attributes, such as "onclick". */
function adoptHandlers(root: Document | Element): void {
  for (const element of [root, ...root.querySelectorAll('*')]) {
    if (!(element instanceof Element)) continue;
    for (const { name, value } of [...element.attributes]) {
      if (!name.startsWith('on') || !(name in element)) continue;
      try {
        Object.assign(element, { [name]: new Function('event', value) });
      } catch (error) {
        reportError(error);
      }
    }
  }
}
