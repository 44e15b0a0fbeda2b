import { type Cell, code, number, type SampleTable, text } from '../../store/tables';
import { STORE_PLACES } from './storePlaces';

/** In the order of their places. */
const SHOPS = [
  '朝阳大悦店',
  '中关村店',
  '王府井店',
  '丰科店',
  '陆家嘴店',
  '人民广场店',
  '徐家汇店',
  '和平店',
  '解放碑店',
  '万州店',
  '天河店',
  '科技园店',
  '福田店',
  '南城店',
  '祖庙店',
  '鼓楼店',
  '观前店',
  '三阳店',
  '鼓楼店',
  '黄龙店',
  '天一店',
  '五马店',
  '东街口店',
  '中山路店',
  '泉城店',
  '五四店',
  '春熙店',
  '武侯店',
  '涪城店',
  '嘉州店',
  '江汉路店',
  '夷陵店',
  '五一店',
  '小寨店',
  '秦都店',
  '花园路店',
  '太原街店',
  '青泥洼店',
  '红旗街店',
  '中央大街店',
  '南屏街店',
  '朝阳店',
  '大东海店',
  '张掖路店',
  '新城店',
  '大巴扎店',
  '八廓店',
  '大十字店',
  '滕王阁店',
];

function* stores(): Generator<Cell[]> {
  for (const [at, [province, city, district, longitude, latitude]] of STORE_PLACES.entries()) {
    yield [province, city, district, SHOPS[at] ?? '', longitude, latitude, 320_000 + ((at * 7919) % 97) * 12_500];
  }
}

export const storePlaces: SampleTable = {
  id: 109,
  name: '门店分布',
  folder: '销售',
  columns: [text('省'), text('市'), text('区县'), text('门店'), code('经度'), code('纬度'), number('销售额')],
  rows: stores,
};
