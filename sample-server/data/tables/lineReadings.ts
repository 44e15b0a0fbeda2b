/*
 * Works out one reading per line from the time of day alone, so the same second gives the same
 * figures on any day.
 */
import { number, type SampleTable, text } from '../../store/tables';

const LINES = ['一号线', '二号线', '三号线', '四号线', '五号线', '六号线'];

const round = (value: number, digits: number) => Number(value.toFixed(digits));

/** Readings that move with the clock: the output grows through the day, the rest swings. */
export const lineReadings: SampleTable = {
  id: 104,
  name: '产线读数',
  folder: '生产',
  live: true,
  columns: [text('产线'), number('温度'), number('产量'), number('合格率')],
  rows: (now) => {
    const seconds = now.getHours() * 3600 + now.getMinutes() * 60 + now.getSeconds();
    return LINES.map((line, place) => {
      // Between -1 and 1, with a slower wave for each further line: 温度 moves by up to 6 either
      // way, 合格率 by 0.03.
      const swing = Math.sin(seconds / (7 + place) + place);
      // At noon 43,200 / 40 gives 1080 for the first line; the second gets 92% of that, 993.6, cut
      // to 993.
      const output = Math.floor((seconds / 40) * (1 - place * 0.08));
      return [line, round(62 + place * 3 + swing * 6, 1), output, round(0.965 + swing * 0.03, 4)];
    });
  },
};
