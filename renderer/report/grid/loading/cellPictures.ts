import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { PictureWatermark, SheetRecord, SpreadData } from '../../../contracts/sheet';

/** The lines of a finished sheet by the line of the template that each was made from. */
function madeFrom(origins: Readonly<Record<number, number>> = {}): Map<number, number[]> {
  const lines = new Map<number, number[]>();
  for (const [line, origin] of Object.entries(origins)) {
    const known = lines.get(origin);
    if (known) known.push(Number(line));
    else lines.set(origin, [Number(line)]);
  }
  return lines;
}

/** The template row of each row. Large sheets keep no list of them, since their provider knows. */
const rowOrigins = ({ or, rows, rowProvider }: SheetRecord): SheetRecord['or'] =>
  or ?? (rowProvider && Array.from({ length: rows.len }, (_, row) => rowProvider.getTemplateRow(row)));

/** The sheets with the pictures that authors have laid over cells of the template, wherever these cells went. */
export const withCellPictures = ({ sheets }: ReportV2Config, records: SpreadData): SpreadData =>
  records.map((record, place) => {
    const pictures = (sheets[place]?.rows ?? []).flatMap(({ index, cells }) =>
      cells.flatMap(({ col, waterMaskImageConfig }) => {
        const picture = waterMaskImageConfig as PictureWatermark | undefined;
        return picture?.url ? [{ row: index, col, picture }] : [];
      }),
    );
    if (pictures.length === 0) return record;
    const [rows, columns] = [madeFrom(rowOrigins(record)), madeFrom(record.oc)];
    const placed = pictures.flatMap(({ row, col, picture }) =>
      (rows.get(row) ?? []).flatMap((ri) => (columns.get(col) ?? []).map((ci) => [`${ri}:${ci}`, picture] as const)),
    );
    const waterMaskImageConfig: SheetRecord['waterMaskImageConfig'] = {
      ...record.waterMaskImageConfig,
      ...Object.fromEntries(placed),
    };
    return { ...record, waterMaskImageConfig };
  });
