import { parseArgs } from 'node:util';
import { keepSchedules } from './jobs/schedule';
import { createSampleServer } from './server';

const { values } = parseArgs({ options: { port: { type: 'string' }, seed: { type: 'string' } } });
const server = createSampleServer({ seed: values.seed === 'empty' ? 'empty' : 'demo' });
console.log(`Sample server: ${await server.listen(Number(values.port ?? 0))}`);
keepSchedules((isDue) => {
  server.areas.etlTasks.tasks.runDue((task) => task.mode !== 1 && isDue(task)); // a schedule runs the others
  server.areas.pushTasks.tasks.runDue(isDue);
  server.areas.pipelines.runDue(isDue);
});
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => void server.close());
