/*
 * Uploads a workbook and lets the user choose where in it the rows stand. The sheet names that the
 * server gives back for the file become the options of WorksheetChoice. That component keeps no
 * state: it shows the place it is given and reports each change to its owner.
 */
import { Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { uploadDataAssetExcel } from '../../services/datasheet';
import { NumberInput } from '../../shell/ui/form/NumberInput';

/** A workbook that the server has taken, for sheets that are made or changed with it. */
export interface Workbook {
  file: Id;
  filename: string;
  sheetNames: string[];
}

export async function uploadWorkbook(file: File): Promise<Workbook> {
  const form = new FormData();
  form.append('file', file, file.name);
  const { file: id, filename, sheet_names } = await uploadDataAssetExcel(form);
  // The name of the local file stands in when the server gives an empty one.
  return { file: id, filename: filename || file.name, sheetNames: sheet_names };
}

/** Where the rows stand in a workbook. */
export interface WorksheetPlace {
  sheet_name?: string;
  /** Empty while somebody types it. */
  header: number | null;
}

interface WorksheetChoiceProps extends WorksheetPlace {
  sheetNames: string[];
  disabled?: boolean;
  /**
   * Gets just the field that was changed, so the owner has to merge it into the place. Choosing
   * another worksheet leaves the header rows as they were.
   */
  onChange(change: Partial<WorksheetPlace>): void;
}

export function WorksheetChoice({ sheetNames, sheet_name, header, disabled, onChange }: WorksheetChoiceProps) {
  const { t } = useTranslation('pages/sheetEditor');
  return (
    <>
      <Select
        aria-label={t('worksheet')}
        placeholder={t('worksheet')}
        disabled={disabled}
        options={sheetNames.map((name) => ({ value: name, label: name }))}
        value={sheet_name}
        onChange={(name) => onChange({ sheet_name: name })}
      />
      <NumberInput
        aria-label={t('headerRows')}
        prefix={t('headerRows')}
        style={{ width: 160 }}
        min={1}
        max={20}
        precision={0}
        value={header}
        onChange={(rows) => onChange({ header: rows })}
      />
    </>
  );
}
