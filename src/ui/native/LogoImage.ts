import logo from '../../../assets/icons/app128px.png';
import stagingLogo from '../../../assets/icons/app128px-dev.png';

export const LogoImage = { logo, stagingLogo };
