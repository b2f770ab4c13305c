export { MenuScreen as default } from '../../account/menu/menu_screen';
