/*
 * Holds the texts of the work look in five languages. Each text is a tuple in one fixed order:
 * English, Russian, Tajik, Spanish, Uzbek. Nothing in a tuple names its languages, so two swapped
 * entries would still compile and show the wrong language. Most texts lie in tables that are asked
 * with a language and a key, and two single sentences have a function of their own.
 */
import type { AppLanguage } from '../../../localisation/languages';
import { textIn } from '../../texts/language_tuple';
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * The keys `personal`, `ZEMRA`, `COURIER` and `eligibility` are the modes that the page's header
 * can be in, and each has a partner ending in Hint. The two in capitals are spelt as the role
 * codes are, so they can't be renamed alone. The others serve single places: `save` titles the
 * profile's save button, `photo` and `photoHint` the camera row, and `other` the inner fold of the
 * person's details. Asked for `save` in Spanish, the table gives 'Guardar datos'.
 */
export const workPersonText = copyTable({
  personal: ['Personal details', 'Личные данные', 'Маълумоти шахсӣ', 'Datos personales', 'Shaxsiy ma’lumotlar'],
  personalHint: ['Work profile', 'Рабочий профиль', 'Профили корӣ', 'Perfil de trabajo', 'Ish profili'],
  ZEMRA: [
    'Collector application',
    'Заявка сборщика',
    'Дархости ҷамъоваранда',
    'Solicitud de recolector',
    'Yig‘uvchi arizasi',
  ],
  ZEMRAHint: ['Kelvo Boy role', 'Роль Kelvo Boy', 'Нақши Kelvo Boy', 'Rol Kelvo Boy', 'Kelvo Boy roli'],
  COURIER: ['Courier application', 'Заявка курьера', 'Дархости курйер', 'Solicitud de repartidor', 'Kuryer arizasi'],
  COURIERHint: [
    'Documents and transport conditions',
    'Документы и условия перевозки',
    'Ҳуҷҷатҳо ва шароити боркашонӣ',
    'Documentos y condiciones de transporte',
    'Hujjatlar va tashish sharoitlari',
  ],
  eligibility: [
    'Eligibility status',
    'Допуск к работе',
    'Иҷозати кор',
    'Estado de habilitación',
    'Ishga ruxsat holati',
  ],
  eligibilityHint: [
    'Role and personal details review',
    'Проверка роли и личных данных',
    'Санҷиши нақш ва маълумоти шахсӣ',
    'Revisión del rol y de los datos personales',
    'Rol va shaxsiy ma’lumotlar tekshiruvi',
  ],
  save: ['Save details', 'Сохранить данные', 'Сабти маълумот', 'Guardar datos', 'Ma’lumotlarni saqlash'],
  photo: ['Work photo', 'Рабочее фото', 'Акси корӣ', 'Foto de trabajo', 'Ish surati'],
  photoHint: [
    'Take a portrait or open your photo',
    'Сделайте портрет или откройте своё фото',
    'Акс гиред ё акси худро кушоед',
    'Tómate un retrato o abre tu foto',
    'Suratga tushing yoki suratingizni oching',
  ],
  other: [
    'Other details and actions',
    'Другие данные и действия',
    'Маълумот ва амалҳои дигар',
    'Otros datos y acciones',
    'Boshqa ma’lumotlar va amallar',
  ],
});

/** Titles and summaries of the courier form's folds. */
export const workPersonDocumentText = copyTable({
  vehicle: ['Vehicle', 'Транспорт', 'Нақлиёт', 'Vehículo', 'Transport'],
  licence: [
    'Driving licence',
    'Водительское удостоверение',
    'Шаҳодатномаи ронандагӣ',
    'Licencia de conducir',
    'Haydovchilik guvohnomasi',
  ],
  licenceHint: [
    'Number, country and expiry',
    'Номер, страна и срок действия',
    'Рақам, кишвар ва муҳлати эътибор',
    'Número, país y vencimiento',
    'Raqami, mamlakati va muddati',
  ],
  cargo: [
    'Cargo space and equipment',
    'Место для груза и оснащение',
    'Ҷойи бор ва таҷҳизот',
    'Espacio de carga y equipo',
    'Yuk joyi va jihozlar',
  ],
  cargoHint: [
    'Photo and permitted categories',
    'Фото и разрешённые категории',
    'Акс ва гурӯҳҳои иҷозатшуда',
    'Foto y categorías permitidas',
    'Surat va ruxsat etilgan toifalar',
  ],
});

/**
 * The declaration that the person makes by the toggle, so its five versions have to say the same
 * thing. `as const` keeps it a tuple of exactly five texts; as a plain array its type would be
 * string[], and a forgotten language would no longer show in its length.
 */
const LEGAL = [
  'I confirm my right to work',
  'Подтверждаю своё право на работу',
  'Ҳуқуқи кор доштанамро тасдиқ мекунам',
  'Confirmo mi derecho a trabajar',
  'Ishlash huquqim borligini tasdiqlayman',
] as const;

/**
 * Stands where the courier form would be when the chosen role is another one. It uses the same
 * order of languages as LEGAL, so the fourth entry is the Spanish one.
 */
const NO_CAR = [
  'This role does not require a vehicle or driving licence.',
  'Для этой роли не нужны транспорт и водительские права.',
  'Барои ин нақш нақлиёт ва шаҳодатномаи ронандагӣ лозим нест.',
  'Este rol no requiere vehículo ni licencia de conducir.',
  'Bu rol uchun transport va haydovchilik guvohnomasi kerak emas.',
] as const;

/**
 * Titles the toggle for legal_capacity_declared in the work look. The plain and the business look
 * title the same field with texts of their own, so a change here reaches the work look alone.
 */
export const workPersonLegalText = (language: AppLanguage): string => textIn(LEGAL, language);
/**
 * Used by the work look only; the plain look shows och.noCar in the same case, and the business
 * look shows no such notice.
 */
export const workPersonNoCarText = (language: AppLanguage): string => textIn(NO_CAR, language);

/**
 * Texts about whether a person may take new tasks. The two troubles with the phone have a heading
 * and a closing text each: `expired` with `expiredClosing`, `unverified` with `unverifiedClosing`.
 * `locked`, `evidence` and `refresh` are headings or actions, and the first two have a hint beside
 * them. The wording keeps two things apart that are easily mixed up: `refresh` only promises to
 * check the status, and `unverifiedClosing` says that refreshing doesn't verify the phone. A new
 * wording or translation has to keep that difference.
 */
export const workEligibilityText = copyTable({
  expired: [
    'Phone verification has expired',
    'Срок подтверждения телефона истёк',
    'Муҳлати тасдиқи телефон гузашт',
    'La verificación del teléfono venció',
    'Telefon tasdig‘i muddati tugagan',
  ],
  unverified: [
    'Phone verification is not confirmed',
    'Телефон не подтверждён',
    'Телефон тасдиқ нашудааст',
    'El teléfono no está verificado',
    'Telefon tasdiqlanmagan',
  ],
  needed: [
    'New tasks require current verification.',
    'Для новых заданий нужно действующее подтверждение.',
    'Барои супоришҳои нав тасдиқи амалкунанда лозим аст.',
    'Las tareas nuevas requieren una verificación vigente.',
    'Yangi topshiriqlar uchun amaldagi tasdiq kerak.',
  ],
  applicationsHint: [
    'Review and its result',
    'Проверка и её результат',
    'Санҷиш ва натиҷаи он',
    'La revisión y su resultado',
    'Tekshiruv va uning natijasi',
  ],
  evidence: [
    'Photos and documents',
    'Фото и документы',
    'Аксҳо ва ҳуҷҷатҳо',
    'Fotos y documentos',
    'Suratlar va hujjatlar',
  ],
  evidenceHint: [
    'Current review validity',
    'Срок действия проверки',
    'Муҳлати эътибори санҷиш',
    'Vigencia de la revisión actual',
    'Tekshiruvning amal qilish muddati',
  ],
  locked: [
    'New tasks are unavailable',
    'Новые задания недоступны',
    'Супоришҳои нав дастрас нестанд',
    'No hay tareas nuevas disponibles',
    'Yangi topshiriqlar yopiq',
  ],
  lockedHint: [
    'Existing obligations remain in their own work section.',
    'Текущие обязательства остаются в своём рабочем разделе.',
    'Уҳдадориҳои ҷорӣ дар бахши кории худ мемонанд.',
    'Las obligaciones existentes siguen en su sección de trabajo.',
    'Mavjud majburiyatlar o‘z ish bo‘limida qoladi.',
  ],
  expiredClosing: [
    'Refresh the current information. New confirmation is available only through the permitted process.',
    'Обновите данные. Новое подтверждение можно получить только в установленном порядке.',
    'Маълумотро нав кунед. Тасдиқи навро танҳо бо тартиби муқарраршуда гирифтан мумкин аст.',
    'Actualiza la información. Solo se puede confirmar de nuevo mediante el proceso autorizado.',
    'Ma’lumotlarni yangilang. Yangi tasdiqni faqat belgilangan tartibda olish mumkin.',
  ],
  unverifiedClosing: [
    'Current phone verification is required. Refreshing the state does not verify the phone automatically.',
    'Нужно действующее подтверждение телефона. Обновление данных само по себе его не подтверждает.',
    'Тасдиқи амалкунандаи телефон лозим аст. Нав кардани маълумот телефонро худ аз худ тасдиқ намекунад.',
    'Se requiere una verificación vigente del teléfono. Actualizar el estado no lo verifica automáticamente.',
    'Telefonning amaldagi tasdig‘i kerak. Holatni yangilash telefonni o‘z-o‘zidan tasdiqlamaydi.',
  ],
  refresh: [
    'Check current status',
    'Проверить статус',
    'Санҷиши ҳолат',
    'Consultar el estado actual',
    'Holatni tekshirish',
  ],
});
