/**
 * Writes a small PDF by hand, one page for each text. Lines are cut to a fixed length, turned into
 * drawing commands, wrapped in numbered objects and joined, while the start of each object is
 * noted for the table at the end.
 */
const LINE = 30;

/** One page for each text, with its first line as the heading. */
export function pdfOf(texts: readonly string[]): Buffer {
  // Cuts by whole characters, 65 into 30, 30 and 5; an empty line matches nothing and is kept as
  // an empty piece.
  const pages = texts.map((text) =>
    text.split('\n').flatMap((line) => line.match(new RegExp(`.{1,${LINE}}`, 'gu')) ?? ['']),
  );
  const contents = pages.map((lines) => {
    const shown = lines.map((line, index) => `/F1 ${index ? 13 : 20} Tf ${hexOf(line)} Tj 0 -${index ? 24 : 40} Td`);
    return `BT 60 740 Td ${shown.join(' ')} ET`;
  });
  // Every reader has this font's characters at hand; the file holds none.
  const font = '/Type /Font /BaseFont /SimSun';
  const metrics =
    '/Flags 4 /FontBBox [0 -141 1000 859] /ItalicAngle 0 /Ascent 859 /Descent -141 /CapHeight 700 /StemV 80';
  // The place in this list is the object number that the references use: pages take 6, 8 and so
  // on, their contents 7, 9. An object put in between breaks these.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_page, index) => `${6 + 2 * index} 0 R`).join(' ')}] >>`,
    `<< ${font} /Subtype /Type0 /Encoding /UniGB-UCS2-H /DescendantFonts [4 0 R] >>`,
    `<< ${font} /Subtype /CIDFontType2 /DW 1000 /FontDescriptor 5 0 R /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 2 >> >>`,
    `<< /Type /FontDescriptor /FontName /SimSun ${metrics} >>`,
    ...contents.flatMap((content, index) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${7 + 2 * index} 0 R /Resources << /Font << /F1 3 0 R >> >> >>`,
      `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    ]),
  ];
  let file = '%PDF-1.7\n';
  // Lengths count as byte offsets because hex keeps the file to one byte a character.
  const places = objects.map((object, index) => {
    const place = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  const size = objects.length + 1;
  const table = `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer << /Size ${size} /Root 1 0 R >>`;
  return Buffer.from(`${file}${table}\nstartxref\n${file.length}\n%%EOF`, 'latin1');
}

const hexOf = (text: string) => `<${Buffer.from(text, 'utf16le').swap16().toString('hex')}>`;
