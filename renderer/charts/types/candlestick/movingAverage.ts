/** The mean of each value and those before it, as many as the period has. Before that there is none. */
export const calculateMA = (values: readonly number[], period: number): (number | '-')[] =>
  values.map((_, place) => {
    const last = values.slice(Math.max(0, place - period + 1), place + 1);
    const mean = last.reduce((sum, value) => sum + value, 0) / period;
    return last.length < period || Number.isNaN(mean) ? '-' : Math.round(mean * 100) / 100;
  });
