import type { SectionFactory } from '../section';
import { buttons } from './buttons';
import { choices } from './choices';
import { inputs } from './inputs';

export const sections: SectionFactory[] = [buttons, inputs, choices];
