import { Visitor } from 'vite';

/** What a table of events is called. */
const TABLE = /(?:Events|^Messages)$/;
/** Whoever is called with an event's name and only listens. */
const LISTENER = /^(?:on|off|once|addEventListener|removeEventListener)$/;

/**
 * Finds events and messages that stand in their table and that nobody sends, as whoever listens would wait for ever, and
 * messages of the host that no page takes up.
 * @param {import('./sources.mjs').Source[]} sources
 * @returns {string[]} what is wrong, a line each
 */
export function checkEvents(sources) {
  /** @type {{ side: string, name: string, place: string }[]} */
  const declared = [];
  /** @type {Set<string>} */
  const sent = new Set();
  /** @type {{ operation: string, message: string, place: string }[]} */
  const offered = [];
  /** @type {Set<string>} */
  const used = new Set();
  for (const { path, program, place, isTest } of sources) {
    if (isTest) continue;
    // What the bridge declares is sent by the host.
    const [folder = ''] = path.split('/');
    const side = folder === 'bridge' ? 'main' : folder;
    new Visitor({
      TSInterfaceDeclaration({ id, body }) {
        if (!TABLE.test(id.name)) return;
        for (const member of body.body) {
          if (member.type !== 'TSPropertySignature') continue;
          const { key, start } = member;
          const name = key.type === 'Identifier' ? key.name : key.type === 'Literal' ? String(key.value) : '';
          declared.push({ side, name, place: place(start) });
        }
      },
      // "onChanged: 'server:changed'" is how pages hear it.
      Property({ key, value, start }) {
        if (folder !== 'bridge' || key.type !== 'Identifier' || !/^on[A-Z]/.test(key.name)) return;
        for (const message of textsIn(value)) offered.push({ operation: key.name, message, place: place(start) });
      },
      MemberExpression({ property }) {
        if (side === 'renderer' && property.type === 'Identifier') used.add(property.name);
      },
      CallExpression({ callee, arguments: [first] }) {
        const called = callee.type === 'MemberExpression' ? callee.property : callee;
        if ('name' in called && LISTENER.test(String(called.name))) return;
        for (const name of textsIn(first)) sent.add(`${side} ${name}`);
      },
    }).visit(program);
  }
  const unsent = declared.filter(({ side, name }) => !sent.has(`${side} ${name}`));
  const unheard = offered.filter(({ operation }) => !used.has(operation));
  return [
    ...unsent.map(({ name, place }) => `${place}: nobody sends "${name}"`),
    ...unheard.map(({ message, place }) => `${place}: no page takes up "${message}"`),
  ];
}

/**
 * @param {import('vite').ESTree.Node | undefined} node
 * @returns {string[]}
 */
function textsIn(node) {
  if (node?.type === 'ConditionalExpression') return [...textsIn(node.consequent), ...textsIn(node.alternate)];
  return node?.type === 'Literal' && typeof node.value === 'string' ? [node.value] : [];
}
