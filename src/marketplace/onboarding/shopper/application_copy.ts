/*
 * Holds the texts of the market shopper's application page, looked up by language and key through
 * the function that copyTable returns.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * Each row lists the same text in a fixed order: English, Russian, Tajik, Spanish, Uzbek. A text
 * put in the wrong place would show up in another language, so a new row must keep this order.
 * Some keys are tied to other code: full_name, phone and birth_date are also the profile fields
 * that the form loops over, and the photo purposes are looked up here directly as button titles,
 * so renaming a key on one side breaks the other. The birth_date titles show the day-first, dotted
 * pattern that birthDateForApplication accepts.
 */
export const applicationText = copyTable({
  title: [
    'Kelvo Boy application',
    'Заявка Kelvo Boy',
    'Дархости Kelvo Boy',
    'Solicitud de Kelvo Boy',
    'Kelvo Boy arizasi',
  ],
  full_name: ['Full name', 'Имя и фамилия', 'Ном ва насаб', 'Nombre completo', 'Ism va familiya'],
  phone: ['Phone', 'Телефон', 'Телефон', 'Teléfono', 'Telefon'],
  birth_date: [
    'Date of birth · dd.mm.yyyy',
    'Дата рождения · дд.мм.гггг',
    'Санаи таваллуд · рр.мм.сссс',
    'Fecha de nacimiento · dd.mm.aaaa',
    'Tug‘ilgan sana · kk.oo.yyyy',
  ],
  market: ['Market', 'Рынок', 'Бозор', 'Mercado', 'Bozor'],
  chooseMarket: ['Choose market', 'Выберите рынок', 'Бозорро интихоб кунед', 'Elige un mercado', 'Bozorni tanlang'],
  moreMarkets: ['More markets', 'Ещё рынки', 'Бозорҳои дигар', 'Más mercados', 'Boshqa bozorlar'],
  WORKING_PORTRAIT: ['Your photo', 'Ваше фото', 'Акси шумо', 'Tu foto', 'Suratingiz'],
  PERSON_DOCUMENT: [
    'Identity document',
    'Удостоверение личности',
    'Ҳуҷҷати шахсият',
    'Documento de identidad',
    'Shaxsni tasdiqlovchi hujjat',
  ],
  photoAdded: ['Photo added', 'Фото добавлено', 'Акс илова шуд', 'Foto agregada', 'Surat qo‘shildi'],
  submit: ['Submit application', 'Отправить заявку', 'Фиристодани дархост', 'Enviar solicitud', 'Arizani yuborish'],
  underReview: [
    'Application under review',
    'Заявка на проверке',
    'Дархост дар санҷиш аст',
    'Solicitud en revisión',
    'Ariza ko‘rib chiqilmoqda',
  ],
  reviewNotice: [
    'An administrator will review your details and photos. The result will appear here.',
    'Администратор проверит ваши данные и фото. Результат появится здесь.',
    'Маъмур маълумот ва аксҳои шуморо месанҷад. Натиҷа дар ҳамин ҷо пайдо мешавад.',
    'Un administrador revisará tus datos y fotos. El resultado aparecerá aquí.',
    'Administrator ma’lumot va suratlaringizni tekshiradi. Natija shu yerda chiqadi.',
  ],
  incomplete: [
    'Complete your details, choose a market and add both photos.',
    'Заполните данные, выберите рынок и добавьте оба фото.',
    'Маълумотро пур кунед, бозорро интихоб кунед ва ҳар ду аксро илова намоед.',
    'Completa tus datos, elige un mercado y agrega las dos fotos.',
    'Ma’lumotlarni to‘ldiring, bozorni tanlang va ikkala suratni qo‘shing.',
  ],
});
