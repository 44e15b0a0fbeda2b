/*
 * Gathers the kinds of source into one list, through which the editor can treat them alike.
 */
import { compositeSource } from './composite';
import { formSource } from './form';
import { httpSource } from './http';
import type { AnySource } from './kind';
import { sqlSource } from './sql';
import { workbookSource } from './workbook';

export const sourceKinds: readonly AnySource[] = [sqlSource, workbookSource, httpSource, formSource, compositeSource];
