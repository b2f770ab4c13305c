import { copyTable } from '../../ui_kit/copy/copy_table';

export const sellerPreferenceCopy = copyTable({
  title: [
    'Preferred market agents',
    'Избранные сборщики рынка',
    'Ҷамъоварандагони интихобии бозор',
    'Agentes de mercado preferidos',
    'Tanlangan bozor yig‘uvchilari',
  ],
});
