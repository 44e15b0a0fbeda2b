/*
 * Narrows the code widget to a single kind: the saved type name is compared regardless of case,
 * and another name leaves the box empty.
 */
import type { CodeKind } from '../../../platform/codes';
import { CodeWidget } from './CodeWidget';
import { qrCodeSchema } from './schema';

export class QRCode extends CodeWidget {
  protected readonly wrapperName = 'qrCode_wrapper';

  definition(): void {
    this.describe('qrcode');
    this.definitions.jsonConfig = qrCodeSchema;
  }

  protected kindOf(type: string): CodeKind | undefined {
    return type.toLowerCase() === 'qrcode' ? 'qrcode' : undefined;
  }
}
