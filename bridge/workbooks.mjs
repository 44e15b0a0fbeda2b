/*
 * What all that reads workbook files needs beside the libraries, so that days and times are those of the file in every time
 * zone. Plain JavaScript: a worker of the host runs it as it stands.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';

const SHEET = /^xl\/worksheets\/[^/]+\.xml$/i;
const HAS_TEXT_DAYS = /\st=["']d["']/;
/** Its start up to the type, the rest of its tag, all up to the value, and the value. */
const TEXT_DAY =
  /(<(?:\w+:)?c\b[^>]*?)\st=["']d["']([^>]*>)((?:\s*<(?:\w+:)?f\b[^>]*>(?:[^<]*<\/(?:\w+:)?f>)?)?\s*<(?:\w+:)?v\b[^>]*>)?([^<]*)/g;
const STYLE = /\ss=["'](\d+)/;
/** A zone may follow: cells have none. */
const MOMENT = /^(\d{4}-\d\d-\d\d)?T?(\d\d:\d\d(?::\d\d(?:\.\d+)?)?)?/;

const DAY_S = 86_400;
const DAY_MS = DAY_S * 1000;
const FIRST_DAY = '1899-12-30';
const FIRST_MS = Date.parse(FIRST_DAY);
/** By so little numbers of days are off by themselves. */
const DUST = 1e-9;
/** Some workbooks count from 1904-01-01. */
const DAYS_UNTIL_1904 = 1462;
/** 10000-01-01. */
const END_OF_DAYS = 2_958_466;

/** Formats of days that have no code in a file. */
const DAY_FORMATS = /^(?:1[4-9]|2[0-2]|2[7-9]|3[0-6]|4[5-7]|5[0-8])$/;
/** What a code shows as it stands, and its colours and countries. */
const NO_PATTERN = /&quot;.*?&quot;|"[^"]*"|[\\_*].|\[(?!h+\]|m+\]|s+\])[^\]]*\]/gi;
/** @param {string} code */
const isDayFormat = (code) => /[ymdhs]/i.test(code.replace(NO_PATTERN, ''));
const ELAPSED_TIME = /\[(?:h+|m+|s+)\]/i;

/** @param {string} tag @param {string} name */
const attribute = (tag, name) => new RegExp(`\\s${name}=(["'])(.*?)\\1`).exec(tag)?.[2] ?? '';

/** Which styles of a workbook show a number as a day or a time. @param {string} xml */
function dayStyles(xml) {
  const codes = new Map(
    Array.from(xml.matchAll(/<(?:\w+:)?numFmt\b[^>]*/g), ([tag]) => [
      attribute(tag, 'numFmtId'),
      attribute(tag, 'formatCode'),
    ]),
  );
  const [styles = ''] = /<(?:\w+:)?cellXfs\b[\s\S]*?<\/(?:\w+:)?cellXfs>/.exec(xml) ?? [];
  return Array.from(styles.matchAll(/<(?:\w+:)?xf\b[^>]*/g), ([tag]) => {
    const format = attribute(tag, 'numFmtId');
    const code = codes.get(format);
    return code === undefined ? DAY_FORMATS.test(format) : isDayFormat(code);
  });
}

/**
 * The number by which a workbook knows a moment: below 0 or none where it has none.
 * @param {string | undefined} day
 * @param {string | undefined} time
 * @param {boolean} from1904
 */
function countDays(day, time, from1904) {
  if (!day && !time) return Number.NaN;
  const days = (Date.parse(`${day ?? FIRST_DAY}T${time ?? '00:00'}Z`) - FIRST_MS) / DAY_MS;
  if (from1904 && day) return days - DAYS_UNTIL_1904;
  return days >= 2 && days < 61 ? days - 1 : days; // they have a 29th of February 1900
}

/**
 * Some programs write days and times as texts. Readers take these for moments in this machine's zone, count them from
 * another year, or fail on them: they become numbers, as everywhere else. Where no number or no format says the same, they
 * stay texts.
 * @param {Record<string, Uint8Array>} files of the workbook
 * @returns {(sheet: string) => string}
 */
export function dayNumbers(files) {
  const part = (/** @type {string} */ name) => strFromU8(files[`xl/${name}.xml`] ?? new Uint8Array());
  const from1904 = /\sdate1904=["'](?:1|true)/.test(part('workbook'));
  /** @type {boolean[] | undefined} */
  let isDay;
  return (sheet) => {
    if (!HAS_TEXT_DAYS.test(sheet)) return sheet;
    isDay ??= dayStyles(part('styles'));
    return sheet.replace(TEXT_DAY, (_, start, end, toValue, text) => {
      if (!toValue) return start + end + text;
      const [, day, time] = MOMENT.exec(text) ?? [];
      const days = countDays(day, time, from1904);
      if (days >= 0 && isDay?.[Number(STYLE.exec(start + end)?.[1])]) return start + end + toValue + days;
      const clock = day && /^00:00(?::00)?(?:\.0+)?$/.test(time ?? '') ? undefined : time?.slice(0, 8);
      return `${start} t="str"${end}${toValue}${[day, clock].filter(Boolean).join(' ') || text}`;
    });
  };
}

/** A table may have a column "PK". @param {Uint8Array} bytes */
const isArchive = (bytes) => [0x50, 0x4b, 3, 4].every((byte, place) => bytes[place] === byte);

/** No archive packs more bytes into one. */
const MOST_PACKED = 1032;

/**
 * A few kilobytes may unpack to more than any machine holds.
 * @param {Uint8Array} bytes
 * @param {number} mostBytes
 * @param {(path: string) => boolean} [isUnpacked] of the parts that count
 */
export function refuseGiant(bytes, mostBytes, isUnpacked = () => true) {
  if (!isArchive(bytes)) return;
  let unpacked = 0;
  unzipSync(bytes, {
    filter({ name, size, originalSize }) {
      // The library unpacks to its end what hides how large it is. Nothing at all takes a few bytes, too.
      if (isUnpacked(name)) unpacked += originalSize || size * MOST_PACKED;
      return false; // unpacks nothing
    },
  });
  if (unpacked > mostBytes) throw new Error('The workbook is too large');
}

/**
 * A workbook of any kind, with such days as numbers.
 * @param {Uint8Array} bytes
 * @returns {Uint8Array}
 */
export function withDayNumbers(bytes) {
  if (!isArchive(bytes)) return bytes;
  const sheets = unzipSync(bytes, { filter: ({ name }) => SHEET.test(name) });
  if (!Object.values(sheets).some((xml) => HAS_TEXT_DAYS.test(strFromU8(xml)))) return bytes;
  const files = unzipSync(bytes);
  const toNumbers = dayNumbers(files);
  for (const path of Object.keys(sheets)) files[path] = strToU8(toNumbers(strFromU8(files[path] ?? new Uint8Array())));
  return zipSync(files, { level: 0 });
}

/**
 * A table or a workbook that is written as text, for the library: it takes one that begins with "TABLE" for another format,
 * and written days for numbers that count from 1904.
 * @param {string} text
 */
export const readableText = (text) =>
  (text.startsWith('TABL') ? `\n${text}` : text).replace(/<(?:\w+:)?Date1904\s*\/>/, '');

/**
 * The number of a cell for which a reader gives a date.
 * @param {Date} date
 * @param {boolean | undefined} from1904
 */
export const dayNumber = (date, from1904) =>
  (date.getTime() - FIRST_MS - (from1904 ? DAYS_UNTIL_1904 * DAY_MS : 0)) / DAY_MS;

/**
 * What the number of a cell says as a moment: "2026-03-15", "2026-03-15 08:30:00", or "08:30:00" before the first day.
 * @param {number} number
 * @param {boolean | undefined} from1904
 * @param {string} pattern by which the cell shows it
 */
export function momentText(number, from1904, pattern = '') {
  const isLeapless = !from1904 && number >= 1 && number < 60;
  const days = number + (from1904 ? DAYS_UNTIL_1904 : isLeapless ? 1 : 0);
  const whole = Math.floor(days + DUST);
  // Databases end their days at "23:59:59.997": that is no moment of the next one.
  const second = Math.min(Math.round((days - whole) * DAY_S), DAY_S - 1);
  const moment = new Date(FIRST_MS + (whole * DAY_S + second) * 1000);
  const [day = '', time = ''] = moment.toISOString().slice(0, 19).split('T');
  if (number < 1 && !(from1904 && /[yd]/i.test(pattern))) return time;
  return time === '00:00:00' ? day : `${day} ${time}`;
}

/**
 * What a cell says whose format is one of days or times; hours beyond a day are "30:05". Nothing for all other cells.
 * @param {import('xlsx').CellObject} cell
 * @param {boolean | undefined} from1904
 * @returns {string | undefined}
 */
export function dayText({ t, v, w, z }, from1904) {
  const pattern = String(z ?? '');
  if (t !== 'n' || typeof v !== 'number' || v < 0 || v >= END_OF_DAYS || !isDayFormat(pattern)) return undefined;
  return ELAPSED_TIME.test(pattern) ? w : momentText(v, from1904, pattern);
}
