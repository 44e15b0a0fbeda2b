import { parseArgs } from 'node:util';
import { keepSchedules } from './jobs/schedule';
import { createSampleServer } from './server';

const { values } = parseArgs({
  options: {
    port: { type: 'string' },
    host: { type: 'string' },
    seed: { type: 'string' },
    people: { type: 'string' },
  },
});
const server = createSampleServer({
  seed: values.seed === 'empty' ? 'empty' : 'demo',
  people: Number(values.people) || undefined,
});
const address = await server.listen(Number(values.port ?? 0), values.host).catch((error: NodeJS.ErrnoException) => {
  console.error(error.code === 'EADDRINUSE' ? `Port ${values.port} is in use` : error.message);
  process.exit(1);
});
console.log(`Sample server: ${address}`);
keepSchedules((isDue) => {
  server.areas.etlTasks.tasks.runDue((task) => task.mode !== 1 && isDue(task)); // a schedule runs the others
  server.areas.pushTasks.tasks.runDue(isDue);
  server.areas.pipelines.runDue(isDue);
  server.areas.agentCatalog.tasks.runDue();
});
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => void server.close());
