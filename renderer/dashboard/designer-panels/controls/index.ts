import { customRidio } from '../fonts/customRidio';
import { FontStyle } from '../fonts/FontStyle';
import { builtInUploadPictures, uploadPictures } from '../pictures/uploadPictures';
import { registerControls } from '../registry';
import { plainControls } from './plain';
import { TableStyle } from './tiles';

registerControls({
  ...plainControls,
  fontStyle: (item) => new FontStyle(item),
  iconToggle: (item) => new customRidio(item),
  tableStyle: (item) => new TableStyle(item),
  picture: (item, { options }) => new uploadPictures(item, options),
  builtInPicture: (item, { options }) => new builtInUploadPictures(item, options),
});
