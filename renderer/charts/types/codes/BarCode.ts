import type { CodeKind } from '../../../platform/codes';
import { CodeWidget } from './CodeWidget';
import { barCodeSchema } from './schema';

/** The formats by the names that records keep. */
const KINDS: Readonly<Record<string, CodeKind>> = {
  CODE128: 'code128',
  CODE39: 'code39',
  EAN13: 'ean13',
  EAN8: 'ean8',
  UPC: 'upca',
  ITF14: 'itf14',
};

export class BarCode extends CodeWidget {
  protected readonly wrapperName = 'barCode_wrapper';

  definition(): void {
    this.describe('CODE128');
    this.definitions.jsonConfig = barCodeSchema;
  }

  protected kindOf(type: string): CodeKind | undefined {
    const name = type.toUpperCase();
    return Object.hasOwn(KINDS, name) ? KINDS[name] : undefined;
  }

  /** Without a second value people read the first one below the bars. */
  protected override captionText(): unknown {
    return super.captionText() ?? this.firstRow[0];
  }
}
