/*
 * Supplies the lookup tables from which work_labels.ts words statuses, catalogue texts and
 * blockers for people at work. The tables hold no logic, but where they are asked matters: a code
 * that leads to a shared text is tried first, and a code with its own row later. The plainer
 * wordings are used in two directions, by key and by comparing a finished translation with the
 * catalogue's text for each key. Rows list English, Russian, Tajik, Spanish and Uzbek in that
 * order. Only types are imported, so loading the tables pulls in no other module.
 */
import type { TupleTable } from '../../../catalogue/language_tuple';
import type { WorkCopyKey } from './work_text';

/**
 * Leads from a code to a key of workText, and the two needn't be alike: OFFERED reads as
 * 'pending'. This is the first rule that workLabel tries, so a row here beats one for the same
 * code in STATUS_LABELS. 'true' and 'false' are present because workLabel turns a boolean into
 * text before the lookup, which makes false read 'No' in English. Matching is exact, capitals
 * included. Comma-separated lists don't consult this map, so ACCEPTED alone reads 'Accepted' but
 * inside a list gets the unknown wording.
 */
export const STATUS_KEYS = new Map<string, WorkCopyKey>([
  ['TAXI', 'taxi'],
  ['COURIER', 'courier'],
  ['ZEMRA', 'zemra'],
  ['OFFERED', 'pending'],
  ['ACCEPTED', 'accepted'],
  ['DECLINED', 'declined'],
  ['EXPIRED', 'expired'],
  ['COMPLETED', 'complete'],
  ['CANCELLED', 'cancelled'],
  ['UNKNOWN', 'unknown'],
  ['AVAILABLE', 'available'],
  ['UNAVAILABLE', 'unavailable'],
  ['true', 'yes'],
  ['false', 'no'],
]);

/**
 * Wording for codes that have no key in workText. statusLabel reads it for a whole text, and
 * codeList for each part of a list, so 'CASH, CARD' becomes 'Cash, Card'. It is asked before the
 * catalogue's source and state texts, and a row here therefore hides theirs. A code with an
 * underscore that has no row here and none in the catalogue ends as the unknown wording, as
 * PAYMENT_STATE_X does. A single word without an underscore isn't caught that way and would be
 * shown raw, so a new one needs a row.
 */
export const STATUS_LABELS: TupleTable = {
  CLOSED: ['Closed', 'Закрыто', 'Баста шуд', 'Cerrado', 'Yopildi'],
  CONSOLIDATED_READY: ['Ready for handoff', 'Готово к передаче', 'Барои супоридан омода', 'Listo para la entrega', 'Topshirishga tayyor'],
  OVERDUE_RECONCILIATION: ['Overdue · review required', 'Просрочено · нужна проверка', 'Муҳлат гузашт · баррасӣ лозим', 'Vencido · requiere revisión', 'Muddati o‘tgan · tekshiruv kerak'],
  RELEASED: ['Released', 'Освобождено', 'Озод шуд', 'Liberado', 'Bo‘shatildi'],
  PHONE_TRANSFER: ['Phone transfer', 'Перевод по телефону', 'Интиқол бо рақами телефон', 'Transferencia por teléfono', 'Telefon orqali o‘tkazma'],
  CASH: ['Cash', 'Наличные', 'Пули нақд', 'Efectivo', 'Naqd pul'],
  CARD: ['Card', 'Карта', 'Корт', 'Tarjeta', 'Karta'],
  CLEAN_DRY: ['Clean and dry', 'Чисто и сухо', 'Тоза ва хушк', 'Limpio y seco', 'Toza va quruq'],
  FOOD_SAFE: ['Suitable for food', 'Подходит для продуктов', 'Барои хӯрокворӣ мувофиқ', 'Apto para alimentos', 'Oziq-ovqatga mos'],
  THERMAL: ['Thermal protection', 'Термозащита', 'Ҳифзи ҳарорат', 'Protección térmica', 'Termohimoya'],
  CHILLED: ['Cooling', 'Охлаждение', 'Хунуккунӣ', 'Refrigeración', 'Sovutish'],
  TRUNK: ['Trunk', 'Багажник', 'Борхона', 'Maletero', 'Yukxona'],
  CABIN: ['Cabin', 'Салон', 'Салон', 'Cabina', 'Salon'],
  HANDOFF_AREA: ['Handoff area', 'Место передачи', 'Ҷойи супоридан', 'Zona de entrega', 'Topshirish joyi'],
};

/** Plainer words for these keys of the catalogues. Where two keys have the same text, the earlier row holds. */
export const OVERRIDES: TupleTable = {
  'kelvo.syntheticReserve': ['Test reserve · no real collateral', 'Тестовый резерв · без реального залога', 'Захираи санҷишӣ · бе гарави воқеӣ', 'Reserva de prueba · sin garantía real', 'Sinov zaxirasi · haqiqiy garovsiz'],
  'kelvo.cashNotReserve': ['Declared cash is separate from reserve and bank balance.', 'Заявленные наличные учитываются отдельно от резерва и банковского счёта.', 'Пули нақди эълоншуда аз захира ва бақияи бонкӣ ҷудо аст.', 'El efectivo declarado es independiente de la reserva y del saldo bancario.', 'Ko‘rsatilgan naqd pul zaxira va bank qoldig‘idan alohida hisoblanadi.'],
  'kelvo.zemraUI.availabilityHelp': ['New tasks require separate acceptance. Advances are optional; declared cash does not verify bank funds.', 'Новые задания нужно принимать отдельно. Аванс добровольный; заявленные наличные не подтверждают средства в банке.', 'Супоришҳои навро алоҳида қабул кардан лозим. Пешпардохт ихтиёрӣ аст; пули нақди эълоншуда маблағи бонкиро тасдиқ намекунад.', 'Las tareas nuevas se aceptan por separado. Los anticipos son opcionales; el efectivo declarado no acredita fondos bancarios.', 'Yangi topshiriqlar alohida qabul qilinadi. Avans ixtiyoriy; ko‘rsatilgan naqd pul bankdagi mablag‘ni tasdiqlamaydi.'],
  'kelvo.zemraUI.etaHelp': ['The time estimate does not change the deadline.', 'Оценка времени не меняет срок.', 'Вақти тахминӣ муҳлатро тағйир намедиҳад.', 'El tiempo estimado no cambia el plazo.', 'Taxminiy vaqt muddatni o‘zgartirmaydi.'],
  'kelvo.zemraUI.deadlineHelp': ['Overdue work needs review. Fines and reserve debits are not automatic.', 'Просроченная работа требует проверки. Штрафы и списания из резерва не происходят автоматически.', 'Кори муҳлаташ гузашта баррасӣ мешавад. Ҷарима ва гирифтани маблағ аз захира худкор нест.', 'El trabajo vencido requiere revisión. Las multas y los cargos a la reserva no son automáticos.', 'Muddati o‘tgan ish tekshiriladi. Jarima va zaxiradan yechish avtomatik bo‘lmaydi.'],
  'kelvo.work.acceptedDuty': ['Task accepted. Offer expiry does not cancel the work.', 'Задание принято. Истечение срока предложения не отменяет работу.', 'Супориш қабул шуд. Гузаштани муҳлати пешниҳод корро бекор намекунад.', 'Tarea aceptada. El vencimiento de la oferta no cancela el trabajo.', 'Topshiriq qabul qilindi. Taklif muddati tugashi ishni bekor qilmaydi.'],
  'kelvo.state.HANDED_TO_COURIER': ['Handed to courier', 'Передано курьеру', 'Ба курйер супорида шуд', 'Entregado al repartidor', 'Kuryerga topshirildi'],
  'och.asOf': ['Details updated', 'Данные обновлены', 'Маълумот нав шуд', 'Datos actualizados', 'Ma’lumotlar yangilandi'],
  'och.photoPreview': ['Private photo preview', 'Личный просмотр фото', 'Пешнамоиши шахсии акс', 'Vista previa privada de la foto', 'Rasmni shaxsiy ko‘rish'],
  'och.pendingReview': ['Documents and photos await review. Work access requires approval.', 'Документы и фото ждут проверки. Для доступа к работе нужно одобрение.', 'Ҳуҷҷатҳо ва аксҳо интизори баррасӣ ҳастанд. Барои дастрасӣ ба кор тасдиқ лозим аст.', 'Los documentos y las fotos esperan revisión. El acceso al trabajo requiere aprobación.', 'Hujjat va rasmlar tekshiruvni kutmoqda. Ishga ruxsat uchun tasdiq kerak.'],
  'och.independent': ['Each role is approved separately. Saving an application does not authorize work.', 'Каждая роль одобряется отдельно. Сохранение заявки не даёт права работать.', 'Ҳар нақш алоҳида тасдиқ мешавад. Сабти дархост ба кор иҷозат намедиҳад.', 'Cada rol se aprueba por separado. Guardar una solicitud no autoriza a trabajar.', 'Har bir rol alohida tasdiqlanadi. Arizani saqlash ishlashga ruxsat bermaydi.'],
  'kelvo.business.logout': ['Sign out', 'Выйти', 'Баромадан', 'Cerrar sesión', 'Chiqish'],
  'och.COURIER': ['Courier profile', 'Профиль курьера', 'Профили курйер', 'Perfil de repartidor', 'Kuryer profili'],
  'och.ZEMRA': ['Kelvo Boy profile', 'Профиль Kelvo Boy', 'Профили Kelvo Boy', 'Perfil de Kelvo Boy', 'Kelvo Boy profili'],
  'kelvo.expires': ['Valid until', 'Действует до', 'Эътибор дорад то', 'Válido hasta', 'Amal qilish muddati'],
  'kelvo.capability': ['Courier work requirements', 'Требования к работе курьера', 'Талабот ба кори курйер', 'Requisitos del trabajo de repartidor', 'Kuryer ishiga talablar'],
  'kelvo.capabilityReview': ['Confirm your current details in your profile.', 'Подтвердите актуальные данные в профиле.', 'Маълумоти ҷории худро дар профил тасдиқ кунед.', 'Confirma tus datos actuales en tu perfil.', 'Joriy ma’lumotlaringizni profilda tasdiqlang.'],
  'kelvo.business.subscriptionHelp': ['A subscription is required for new tasks. Accepted work can still be completed.', 'Для новых заданий нужна подписка. Принятую работу можно завершить.', 'Барои супоришҳои нав обуна лозим аст. Кори қабулшударо анҷом додан мумкин аст.', 'Se requiere una suscripción para las tareas nuevas. El trabajo aceptado aún puede completarse.', 'Yangi topshiriqlar uchun obuna kerak. Qabul qilingan ishni yakunlash mumkin.'],
  'kelvo.courierUI.subscriptionSeparate': ['The subscription applies to new tasks. Accepted obligations remain.', 'Подписка относится к новым заданиям. Принятые обязательства сохраняются.', 'Обуна ба супоришҳои нав дахл дорад. Уҳдадориҳои қабулшуда боқӣ мемонанд.', 'La suscripción se aplica a las tareas nuevas. Las obligaciones aceptadas se mantienen.', 'Obuna yangi topshiriqlarga taalluqli. Qabul qilingan majburiyatlar saqlanadi.'],
};

/**
 * Messages for blocker codes that deserve their own sentence. workMessage asks this table before
 * its phone and funds patterns and before the general blocker texts, so a new row whose code
 * contains PHONE or FUNDS would win over those patterns. The whole code must match. The text is
 * returned as it stands, without a pass through workLabel, so it has to be ready for the reader.
 * CURRENT_PERSON_REVIEW_REQUIRED, for one, gives 'Personal details need review' in English.
 */
export const REVIEW_MESSAGES: TupleTable = {
  APPROVED_WORKING_PORTRAIT_REQUIRED: ['Profile photo needs review', 'Фото профиля требует проверки', 'Акси профил бояд баррасӣ шавад', 'La foto de perfil requiere revisión', 'Profil rasmi tekshirilishi kerak'],
  CURRENT_PERSON_REVIEW_REQUIRED: ['Personal details need review', 'Личные данные требуют проверки', 'Маълумоти шахсӣ бояд баррасӣ шавад', 'Los datos personales requieren revisión', 'Shaxsiy ma’lumotlar tekshirilishi kerak'],
};
