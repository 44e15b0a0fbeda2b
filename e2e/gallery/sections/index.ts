import type { SectionFactory } from '../section';
import { buttons } from './buttons';
import { inputs } from './inputs';

export const sections: SectionFactory[] = [buttons, inputs];
