/*
 * Texts for the main action of the business look: StepNavigation takes application and saveNext
 * while another step follows, status and continueFill on the last one.
 */
import { copyTable } from '../../ui_kit/copy/copy_table';

/**
 * Each entry gives one text in English, Russian, Tajik, Spanish and Uzbek, in that order.
 */
export const partnerPresentationText = copyTable({
  application: ['Partner application', 'Заявка партнёра', 'Дархости шарик', 'Solicitud de socio', 'Hamkor arizasi'],
  status: ['Application status', 'Статус заявки', 'Ҳолати дархост', 'Estado de la solicitud', 'Ariza holati'],
  continueFill: [
    'Continue filling',
    'Продолжить заполнение',
    'Идомаи пуркунӣ',
    'Seguir completando',
    'To‘ldirishni davom ettirish',
  ],
  saveNext: [
    'Save and continue',
    'Сохранить и продолжить',
    'Сабт ва идома',
    'Guardar y continuar',
    'Saqlash va davom etish',
  ],
});
