export { PlatformRulesScreen as default } from '../../account/platform_rules_screen';
