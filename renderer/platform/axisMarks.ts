import { number } from 'echarts';
import IntervalScale from 'echarts/lib/scale/Interval.js';
import { getScaleLinearSpanEffective as lengthOf } from 'echarts/lib/scale/scaleMapper.js';
import TimeScale from 'echarts/lib/scale/Time.js';

/*
 * Authors say how far apart the marks of an axis stand, and can't know how far its data will reach one day: a mark a day
 * suits a month, and over centuries the page would halt. Where there would be too many, they stand as on other axes.
 */

/** More than an axis has pixels to tell them apart. */
const MOST_MARKS = 1000;
/** About as many as the library takes by itself. */
const USUAL = 5;

const { setTimeInterval } = TimeScale.prototype;
TimeScale.prototype.setTimeInterval = function (steps) {
  const length = lengthOf(this);
  const isEndless = length / steps.approxInterval > MOST_MARKS;
  setTimeInterval.call(this, isEndless ? { ...steps, approxInterval: length / USUAL } : steps);
};

const { setConfig } = IntervalScale.prototype;
IntervalScale.prototype.setConfig = function (steps) {
  const length = lengthOf(this);
  const isEndless = length / steps.interval > MOST_MARKS;
  if (!isEndless) return setConfig.call(this, steps);
  const interval = number.nice(length / USUAL, true);
  const markAt = (place: number) => number.round(place * interval, number.getPrecision(interval));
  const [first = 0, last = 0] = this.getExtent();
  const niceExtent = [markAt(Math.ceil(first / interval)), markAt(Math.floor(last / interval))];
  setConfig.call(this, { interval, niceExtent });
};
