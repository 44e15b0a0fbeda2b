// They only register themselves with the chart library.
declare module 'echarts-liquidfill';
declare module 'echarts-gl';
declare module 'echarts-gl/lib/echarts-gl';
