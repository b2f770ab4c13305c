import { copyTable } from '../../ui_kit/copy/copy_table';

export const buyerMapText = copyTable({
  guidance: [
    'Choose a market or shop on the map.',
    'Выберите рынок или магазин на карте.',
    'Дар харита бозор ё мағозаро интихоб кунед.',
    'Elige un mercado o una tienda en el mapa.',
    'Xaritadan bozor yoki do‘konni tanlang.',
  ],
  hideFilters: ['Close filters', 'Закрыть фильтры', 'Пӯшидани филтрҳо', 'Cerrar filtros', 'Filtrlarni yopish'],
  details: ['Details', 'Подробнее', 'Тафсилот', 'Detalles', 'Batafsil'],
  hideDetails: ['Less', 'Свернуть', 'Камтар', 'Menos', 'Yig‘ish'],
  updating: [
    'Updating availability…',
    'Обновляем наличие…',
    'Мавҷудият нав мешавад…',
    'Actualizando la disponibilidad…',
    'Mavjudlik yangilanmoqda…',
  ],
  lastKnown: [
    'Showing the last available information. Check again before ordering.',
    'Показаны последние доступные данные. Проверьте их перед заказом.',
    'Маълумоти охирини дастрас нишон дода шудааст. Пеш аз фармоиш боз санҷед.',
    'Se muestra la última información disponible. Revísala antes de pedir.',
    'Oxirgi mavjud ma’lumot ko‘rsatilmoqda. Buyurtmadan oldin qayta tekshiring.',
  ],
  deliveryFilter: ['With delivery', 'С доставкой', 'Бо расонидан', 'Con entrega', 'Yetkazish bilan'],
  shopCount: [
    'Offers in this selection',
    'Предложений в этой подборке',
    'Пешниҳодҳо дар ин интихоб',
    'Ofertas en esta selección',
    'Shu tanlovdagi takliflar',
  ],
  search: [
    'Search markets and shops',
    'Поиск рынков и магазинов',
    'Ҷустуҷӯи бозору мағозаҳо',
    'Buscar mercados y tiendas',
    'Bozor va do‘konlarni qidirish',
  ],
});
