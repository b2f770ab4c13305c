export { SettingsScreen as default } from '../../account/settings/settings_screen';
