import logo from '../../../assets/images/app128px.svg';
import stagingLogo from '../../../assets/images/app128px-dev.svg';

export const LogoImage = { logo, stagingLogo };
