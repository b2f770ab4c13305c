/*
 * Holds fixed storefront texts in five languages, as tables of short keys with one row of
 * translations each. A row gives its texts by position, in the order English, Russian, Tajik,
 * Spanish, Uzbek. A new text needs all five in that order, because nothing inside a row says which
 * language an entry is in.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * `notFound`, `noMatchHelp` and `byName` belong together in meaning: the question, the advice and
 * the way on without a match in the catalogue. A change to one should be read against the other
 * two in each language.
 */
export const sellerEditorText = copyTable({
  continue: ['Continue', 'Продолжить', 'Идома', 'Continuar', 'Davom etish'],
  save: ['Save', 'Сохранить', 'Сабт кардан', 'Guardar', 'Saqlash'],
  suitable: ['Matching product', 'Подходящий товар', 'Моли мувофиқ', 'Producto que coincide', 'Mos tovar'],
  notFound: [
    'Product not found?',
    'Не нашли товар?',
    'Молро наёфтед?',
    '¿No encuentras el producto?',
    'Tovar topilmadimi?',
  ],
  noMatchHelp: [
    'Enter your own name and choose a suitable category.',
    'Введите своё название и выберите подходящую категорию.',
    'Номи молро худатон нависед ва категорияи мувофиқро интихоб кунед.',
    'Escribe tu propio nombre de producto y elige una categoría adecuada.',
    'Nomini o‘zingiz kiriting va mos turkumni tanlang.',
  ],
  byName: ['Add by name', 'Добавить по названию', 'Илова аз рӯи ном', 'Agregar por nombre', 'Nomi bilan qo‘shish'],
  camera: [
    'Add a current photo',
    'Добавьте свежее фото',
    'Акси нав илова кунед',
    'Agrega una foto actual',
    'Yangi surat qo‘shing',
  ],
  capture: ['Take photo', 'Сделать фото', 'Акс гирифтан', 'Tomar foto', 'Suratga olish'],
  draftHelp: [
    'You can return to the draft later.',
    'К черновику можно вернуться позже.',
    'Ба сиёҳнавис баъдтар баргашта метавонед.',
    'Puedes volver al borrador más tarde.',
    'Qoralamaga keyinroq qaytishingiz mumkin.',
  ],
  price: ['Price per unit', 'Цена за единицу', 'Нархи як воҳид', 'Precio por unidad', 'Birlik narxi'],
  stock: ['Available quantity', 'В наличии', 'Миқдори мавҷуда', 'Cantidad disponible', 'Mavjud miqdor'],
  photo: ['Product photo', 'Фото товара', 'Акси мол', 'Foto del producto', 'Tovar surati'],
});

/**
 * Uzbek uses two different marks here: the opening one is part of the letter in To‘xtatib, the
 * closing one stands in E’lon. A plain apostrophe in place of either would change the spelling and
 * end the single-quoted string early. In `preview` neighbouring entries are equal because the
 * languages share the word, so neither is superfluous.
 */
export const sellerActionText = copyTable({
  publish: ['Publish', 'Опубликовать', 'Нашр кардан', 'Publicar', 'E’lon qilish'],
  pause: ['Pause', 'Приостановить', 'Боздоштан', 'Pausar', 'To‘xtatib turish'],
  archive: ['Archive', 'В архив', 'Ба бойгонӣ', 'Archivar', 'Arxivlash'],
  draft: [
    'Keep draft',
    'Оставить черновиком',
    'Ҳамчун сиёҳнавис мондан',
    'Dejar como borrador',
    'Qoralamada qoldirish',
  ],
  duplicate: ['Create copy', 'Создать копию', 'Нусха сохтан', 'Crear copia', 'Nusxa yaratish'],
  history: ['History', 'История', 'Таърих', 'Historial', 'Tarix'],
  extraPhoto: ['More photos', 'Ещё фото', 'Аксҳои иловагӣ', 'Más fotos', 'Yana suratlar'],
  confirmBatch: ['Confirm batch', 'Подтвердить партию', 'Тасдиқи партия', 'Confirmar lote', 'Partiyani tasdiqlash'],
  confirmPrice: ['Confirm price', 'Подтвердить цену', 'Тасдиқи нарх', 'Confirmar precio', 'Narxni tasdiqlash'],
  confirmAvailability: [
    'Confirm availability',
    'Подтвердить наличие',
    'Тасдиқи мавҷудият',
    'Confirmar disponibilidad',
    'Mavjudligini tasdiqlash',
  ],
  confirmExpiry: [
    'Confirm expiry',
    'Подтвердить срок годности',
    'Тасдиқи муҳлати истифода',
    'Confirmar vencimiento',
    'Yaroqlilik muddatini tasdiqlash',
  ],
  preview: ['Storefront', 'Витрина', 'Витрина', 'Vitrina', 'Vitrina'],
});

/**
 * Wording for an offer that has no trading place yet. `noPlace` names two steps, first asking for
 * a place and then choosing it, and the translations keep that order.
 */
export const unplacedText = copyTable({
  noPlace: [
    'You have no approved place at this market yet. Ask for one first, then choose it here.',
    'У вас пока нет одобренного места на этом рынке. Сначала запросите его, потом выберите здесь.',
    'Шумо ҳоло дар ин бозор ҷойи тасдиқшуда надоред. Аввал онро дархост кунед, баъд дар ин ҷо интихоб кунед.',
    'Aún no tienes un puesto aprobado en este mercado. Primero solicítalo y luego elígelo aquí.',
    'Bu bozorda hali tasdiqlangan joyingiz yo‘q. Avval uni so‘rang, keyin shu yerda tanlang.',
  ],
  withoutPlace: [
    'Without a trading place',
    'Без торгового места',
    'Бе ҷойи савдо',
    'Sin puesto de venta',
    'Savdo joyisiz',
  ],
  openCatalogue: [
    'Open market catalogue',
    'Открыть каталог рынка',
    'Кушодани феҳристи бозор',
    'Abrir el catálogo del mercado',
    'Bozor katalogini ochish',
  ],
});
