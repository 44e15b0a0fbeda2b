/*
 * Rewrites the rows of a data sheet on their way to the client, so that its numbers come in three
 * notations, and checks that the dashboard shows the expected totals nonetheless. An amount that
 * isn't read as a number would be missing from a sum.
 */
import { walk } from './kit/walk';

/** Amounts as people type them into workbooks. */
const grouped = (amount: number) => amount.toLocaleString('en-US', { minimumFractionDigits: 2 });
/**
 * For 1234.5 they give the number itself, '1,234.50' and '￥1,234.50'.
 */
const WAYS: ((amount: number) => unknown)[] = [(amount) => amount, grouped, (amount) => `￥${grouped(amount)}`];
/**
 * The notation goes by row, so rows 0, 1 and 2 differ and row 3 begins again. Cells that aren't
 * numbers stay as they are.
 */
const written = (value: unknown, row: number) => (typeof value === 'number' ? WAYS[row % 3]!(value) : value);

walk('a dashboard has the same totals, however its amounts are written', async ({ client, server }) => {
  // Has to be set up before the login, so that no sheet gets through unedited.
  server.control.next(/\/datasheet\/101\/data\/$/, {
    times: 50,
    edit(body) {
      const block = body as { data: unknown[][] };
      return { ...block, data: block.data.map((cells, row) => cells.map((cell) => written(cell, row))) };
    },
  });
  const main = await client.logIn(server);
  await main.evaluate(() => location.replace('#/report-preview?id=9001'));
  for (const total of ['5,527,454', '12,000', '59,991', '1,580,711']) await main.getByText(total).first().waitFor();
});
