import { checkForm } from './checks';
import { deviceForm } from './devices';
import { everyWidgetForm } from './everyWidget';
import type { SampleForm } from './sampleForm';
import { travelForm } from './travel';

/** The sample company's forms, a file each. Whoever adds one adds its line here. */
export const sampleForms: SampleForm[] = [travelForm, checkForm, deviceForm, everyWidgetForm];
