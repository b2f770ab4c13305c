/*
 * Keeps the wording of the profile and address screens in five languages and hands it out by
 * language and key. The tables are built by copyTable; a screen calls the resulting function with
 * its AppLanguage and the key of a row and gets one string back. No state is held, so a caller has
 * only to choose the right table and key. buyerFormText serves a form that is being filled in and
 * saved, profileText the labels and hints around it, and buyerAddressHeading the title of a page
 * in the address editor. Two small functions fix the key for headings that depend on the language
 * alone.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * A row holds its texts in one order: English, Russian, Tajik, Spanish, Uzbek. Nothing in it names
 * the language, so two swapped texts still compile and show people the wrong one. The keys name,
 * phone, country, birth, city, address and point are spelled like the codes that
 * buyerProfileProblem returns, and resaveAction picks checkingSave or retrySave, so renaming a key
 * touches more than this table. The vehicle text names both year and load capacity because
 * vehicleFacts throws one error for either. The sample 1990-05-21 has the form that the birth
 * check accepts; 21.05.1990 would be answered with 'birth'.
 */
export const buyerFormText = copyTable({
  checkingSave: [
    'Checking your save…',
    'Проверяем сохранение…',
    'Сабтро месанҷем…',
    'Comprobando si se guardó…',
    'Saqlanganini tekshiryapmiz…',
  ],
  retrySave: ['Retry saving', 'Сохранить ещё раз', 'Аз нав сабт кардан', 'Volver a guardar', 'Qayta saqlash'],
  save: ['Save', 'Сохранить', 'Сабт кардан', 'Guardar', 'Saqlash'],
  start: ['Continue', 'Продолжить', 'Идома додан', 'Continuar', 'Davom etish'],
  saveAddress: ['Save address', 'Сохранить адрес', 'Сабти суроға', 'Guardar dirección', 'Manzilni saqlash'],
  name: ['Enter your name', 'Введите имя', 'Номатонро ворид кунед', 'Ingresa tu nombre', 'Ismingizni kiriting'],
  phone: [
    'Enter your phone number',
    'Введите номер телефона',
    'Рақами телефонро ворид кунед',
    'Ingresa tu número de teléfono',
    'Telefon raqamingizni kiriting',
  ],
  country: [
    'Select your country and phone country',
    'Выберите свою страну и страну номера',
    'Кишвари худ ва кишвари рақамро интихоб кунед',
    'Elige tu país y el país del teléfono',
    'Mamlakatingizni va raqam mamlakatini tanlang',
  ],
  birth: [
    'Enter a real date of birth, such as 1990-05-21',
    'Введите дату рождения в виде 1990-05-21',
    'Санаи таваллудро дар шакли 1990-05-21 ворид кунед',
    'Ingresa una fecha de nacimiento válida, como 1990-05-21',
    'Tug‘ilgan sanani 1990-05-21 ko‘rinishida kiriting',
  ],
  vehicle: [
    'Check the vehicle’s year and its load capacity',
    'Проверьте год выпуска и грузоподъёмность транспорта',
    'Соли истеҳсол ва борбардории нақлиётро санҷед',
    'Revisa el año del vehículo y su capacidad de carga',
    'Transportning ishlab chiqarilgan yili va yuk ko‘tarishini tekshiring',
  ],
  city: ['Select a city', 'Выберите город', 'Шаҳрро интихоб кунед', 'Elige una ciudad', 'Shaharni tanlang'],
  address: [
    'Enter the street and building',
    'Укажите улицу и дом',
    'Кӯча ва хонаро нависед',
    'Ingresa la calle y el edificio',
    'Ko‘cha va uyni kiriting',
  ],
  point: [
    'Choose a location on the map',
    'Выберите точку на карте',
    'Ҷойро дар харита интихоб кунед',
    'Elige una ubicación en el mapa',
    'Xaritada joyni tanlang',
  ],
  details: [
    'Apartment and delivery instructions, optional',
    'Квартира и указания для доставки, необязательно',
    'Ҳуҷра ва дастури расонидан, ихтиёрӣ',
    'Departamento e indicaciones de entrega, opcional',
    'Xonadon va yetkazish uchun izoh, ixtiyoriy',
  ],
  house: [
    'Building or place to meet',
    'Дом или место встречи',
    'Хона ё ҷойи вохӯрӣ',
    'Edificio o punto de encuentro',
    'Uy yoki uchrashuv joyi',
  ],
  remove: ['Remove address', 'Удалить адрес', 'Нест кардани суроға', 'Eliminar dirección', 'Manzilni o‘chirish'],
  saved: ['Saved', 'Сохранено', 'Сабт шуд', 'Guardado', 'Saqlandi'],
  codeRefused: [
    'The code was not accepted. Check it or request a new one.',
    'Код не подошёл. Проверьте его или запросите новый.',
    'Рамз қабул нашуд. Онро санҷед ё рамзи нав дархост кунед.',
    'El código no fue aceptado. Revísalo o solicita uno nuevo.',
    'Kod qabul qilinmadi. Uni tekshiring yoki yangisini so‘rang.',
  ],
  storage: [
    'Your changes could not be saved on this phone. Keep this screen open and try again.',
    'Не удалось сохранить изменения на этом телефоне. Не закрывайте экран и попробуйте снова.',
    'Тағйирот дар ин телефон сабт нашуд. Ин саҳифаро набандед ва боз кӯшиш кунед.',
    'No se pudieron guardar los cambios en este teléfono. Deja esta pantalla abierta e inténtalo de nuevo.',
    'O‘zgarishlar bu telefonda saqlanmadi. Ekranni yopmang va qayta urinib ko‘ring.',
  ],
});

/**
 * The languages stand in the same order as in buyerFormText. A key that ends in Hint goes with the
 * key before that ending: addresses gives 'Addresses' and addressesHint 'Home, work and other
 * places'. Some keys occur in another table with other words, so the table matters as much as the
 * key: city is the label 'City' here but the prompt 'Select a city' in buyerFormText, and
 * instructions is 'How to find the recipient' here but 'Delivery details' in buyerAddressHeading.
 * The curly marks in Uzbek words such as yo‘q don't end the quoted string, as a straight
 * apostrophe would.
 */
export const profileText = copyTable({
  heading: ['Profile', 'Профиль', 'Профил', 'Perfil', 'Profil'],
  subtitle: [
    'Manage your personal details',
    'Управляйте личными данными',
    'Маълумоти шахсии худро идора кунед',
    'Administra tus datos personales',
    'Shaxsiy ma’lumotlaringizni boshqaring',
  ],
  personal: [
    'Name and date of birth',
    'Имя и дата рождения',
    'Ном ва санаи таваллуд',
    'Nombre y fecha de nacimiento',
    'Ism va tug‘ilgan sana',
  ],
  personalHint: ['Personal details', 'Личные данные', 'Маълумоти шахсӣ', 'Datos personales', 'Shaxsiy ma’lumotlar'],
  contact: ['Phone', 'Телефон', 'Телефон', 'Teléfono', 'Telefon'],
  contactHint: [
    'Contact and verification',
    'Контакт и подтверждение',
    'Тамос ва тасдиқ',
    'Contacto y verificación',
    'Aloqa va tasdiqlash',
  ],
  addresses: ['Addresses', 'Адреса', 'Суроғаҳо', 'Direcciones', 'Manzillar'],
  addressesHint: [
    'Home, work and other places',
    'Дом, работа и другие места',
    'Хона, кор ва ҷойҳои дигар',
    'Casa, trabajo y otros lugares',
    'Uy, ish va boshqa joylar',
  ],
  photo: ['Profile photo', 'Фото профиля', 'Акси профил', 'Foto de perfil', 'Profil surati'],
  photoHint: [
    'Add or change your photo',
    'Добавьте или измените фото',
    'Аксро илова ё иваз кунед',
    'Agrega o cambia tu foto',
    'Surat qo‘shing yoki almashtiring',
  ],
  noPhoto: ['No photo yet', 'Фото пока нет', 'Ҳоло акс нест', 'Aún no hay foto', 'Hozircha surat yo‘q'],
  addressList: ['My addresses', 'Мои адреса', 'Суроғаҳои ман', 'Mis direcciones', 'Manzillarim'],
  noAddresses: [
    'No addresses yet',
    'Адресов пока нет',
    'Ҳоло суроға нест',
    'Aún no hay direcciones',
    'Hozircha manzil yo‘q',
  ],
  noAddressesHint: [
    'Save a convenient place for your next purchases.',
    'Сохраните удобное место для следующих покупок.',
    'Барои харидҳои оянда ҷойи қулайро сабт кунед.',
    'Guarda un lugar cómodo para tus próximas compras.',
    'Keyingi xaridlar uchun qulay joyni saqlang.',
  ],
  city: ['City', 'Город', 'Шаҳр', 'Ciudad', 'Shahar'],
  instructions: [
    'How to find the recipient',
    'Как найти получателя',
    'Гирандаро чӣ тавр ёфтан мумкин',
    'Cómo encontrar al destinatario',
    'Oluvchini qanday topish mumkin',
  ],
});

/**
 * Fixes the key so that a caller needs only the language; Spanish gives 'Perfil'.
 */
export const buyerProfileHeading = (language: AppLanguage): string => profileText(language, 'heading');
/**
 * Titles the list as a whole; the title of one open address comes from buyerAddressHeading.
 */
export const buyerAddressListTitle = (language: AppLanguage): string => profileText(language, 'addressList');

/** Of an open address, by the page of its editor. */
export const buyerAddressHeading = copyTable({
  form: ['Add address', 'Добавить адрес', 'Иловаи суроға', 'Agregar dirección', 'Manzil qo‘shish'],
  map: ['Map location', 'Точка на карте', 'Нуқта дар харита', 'Ubicación en el mapa', 'Xaritadagi joy'],
  instructions: [
    'Delivery details',
    'Подробности доставки',
    'Тафсилоти расонидан',
    'Detalles de la entrega',
    'Yetkazish tafsilotlari',
  ],
});
