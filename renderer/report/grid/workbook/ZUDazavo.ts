import { Draw, dpr } from '../draw/Draw';
import { DrawBox } from '../draw/DrawBox';
import { paintRange } from '../panes/paintRange';
import { spreadsheet } from './factory';

/** What scripts of authors find of the report's sheets: the factory, and with it the painter. @public */
export const ZUDazavo = Object.assign(spreadsheet, { Draw, DrawBox, dpr, paintRange });
