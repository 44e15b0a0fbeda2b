import { parseArgs } from 'node:util';
import { createSampleServer } from './server';

const { values } = parseArgs({ options: { port: { type: 'string' }, seed: { type: 'string' } } });
const server = createSampleServer({ seed: values.seed === 'empty' ? 'empty' : 'demo' });
console.log(`Sample server: ${await server.listen(Number(values.port ?? 0))}`);
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => void server.close());
