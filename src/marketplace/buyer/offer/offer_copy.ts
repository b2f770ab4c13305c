/*
 * Holds the texts for an offer's details and for the form that asks to find a product, in two
 * tables. Each row gives one text in English, Russian, Tajik, Spanish and Uzbek, in that order.
 * Callers pick a text by language and row name, so a new row needs all five in the same places.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * The product page shows the weight row just for goods sold by kg, and the estimate row titles a
 * sum that appears only when one can be worked out. The limits row stands below the quantity of a
 * seller's offer, whatever its unit.
 */
export const offerDetailText = copyTable({
  quantity: ['Quantity', 'Количество', 'Миқдор', 'Cantidad', 'Miqdor'],
  weight: [
    'Weight is confirmed during collection',
    'Вес уточняется при сборке',
    'Вазн ҳангоми ҷамъоварӣ аниқ мешавад',
    'El peso se confirma al preparar el pedido',
    'Og‘irlik yig‘ish paytida aniqlanadi',
  ],
  estimate: [
    'For the selected quantity',
    'За выбранное количество',
    'Барои миқдори интихобшуда',
    'Por la cantidad elegida',
    'Tanlangan miqdor uchun',
  ],
  limits: [
    'Quantity and cost changes stay within the agreed limits.',
    'Количество и стоимость меняются только в согласованных пределах.',
    'Миқдор ва арзиш танҳо дар ҳудуди мувофиқашуда тағйир меёбанд.',
    'Los cambios de cantidad y costo se mantienen dentro de los límites acordados.',
    'Miqdor va narx faqat kelishilgan doirada o‘zgaradi.',
  ],
  observation: ['Observation', 'Наблюдение', 'Мушоҳида', 'Observación', 'Kuzatuv'],
  observationTitle: [
    'Market observation',
    'Наблюдение на рынке',
    'Мушоҳида дар бозор',
    'Observación del mercado',
    'Bozordagi kuzatuv',
  ],
});

/**
 * The price row is the message for a maximum that was typed but can't be used; an empty field
 * doesn't bring it up. The unit row serves as both title and placeholder of the select.
 */
export const buyerFindText = copyTable({
  title: ['Find a product', 'Найти товар', 'Ёфтани мол', 'Buscar un producto', 'Tovar topish'],
  description: ['What to find', 'Что найти', 'Чӣ ёфтан лозим', 'Qué buscar', 'Nimani topish kerak'],
  unit: [
    'Original product unit',
    'Исходная единица товара',
    'Воҳиди аслии мол',
    'Unidad original del producto',
    'Tovarning asl birligi',
  ],
  maximum: [
    'Maximum unit price',
    'Максимальная цена за единицу',
    'Ҳадди нархи як воҳид',
    'Precio máximo por unidad',
    'Bir birlik uchun eng yuqori narx',
  ],
  price: [
    'Enter a price above zero',
    'Введите цену больше нуля',
    'Нархи аз сифр зиёдро ворид кунед',
    'Ingresa un precio mayor que cero',
    'Noldan katta narx kiriting',
  ],
  notice: [
    'The collector will propose an exact product for your approval.',
    'Сборщик предложит конкретный товар на ваше согласование.',
    'Ҷамъоваранда моли мушаххасро барои тасдиқи шумо пешниҳод мекунад.',
    'El recolector propondrá un producto exacto para que lo apruebes.',
    'Yig‘uvchi tasdiqlashingiz uchun aniq tovarni taklif qiladi.',
  ],
  add: ['Add request', 'Добавить запрос', 'Илова кардани дархост', 'Agregar solicitud', 'So‘rov qo‘shish'],
});
