/*
 * Registers the QR code and the bar code as display widgets rendered to the DOM, with the binding
 * limits and category shared between them.
 */
import type { TypeRecord } from '../TypeRecord';
import { BarCode } from './BarCode';
import { QRCode } from './QRCode';

/**
 * The cast keeps measures a plain pair, where as const alone would make it a readonly tuple.
 */
const fields = { dimensions: 0, measures: [1, 2] as [number, number], category: 'display', renderer: 'dom' } as const;

export const qrCode: TypeRecord = {
  widget: QRCode,
  entries: [{ type: 'QRCode', displayName: '二维码', displayNameEn: 'QR code', tags: ['code'], ...fields }],
};

export const barCode: TypeRecord = {
  widget: BarCode,
  entries: [{ type: 'BarCode', displayName: '条形码', displayNameEn: 'Bar code', tags: ['code'], ...fields }],
};
