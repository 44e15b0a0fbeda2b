/** What the company makes: its lines, with products and prices. */
export const PRODUCTS: Record<string, [name: string, price: number][]> = {
  智能仪表: [
    ['流量计', 1280],
    ['压力表', 460],
  ],
  工业网关: [
    ['边缘网关', 3600],
    ['协议转换器', 980],
  ],
  传感器: [
    ['温度传感器', 210],
    ['振动传感器', 690],
  ],
};

/** The first days of the last `count` months, oldest first. */
export const monthsBefore = (now: Date, count: number): string[] =>
  Array.from({ length: count }, (_, month) =>
    new Date(Date.UTC(now.getFullYear(), now.getMonth() - count + month + 1, 1)).toISOString().slice(0, 10),
  );
