/*
 * Declares the typed values that document properties hold. The group $value is written once and
 * reused by $root and CT_Variant, so a kind of value added there becomes valid in both. CT_Vector
 * and CT_Array list their own kinds and need a baseType, the vector with a size and the array with
 * lower and upper bounds.
 */
import { table } from "../types/table.ts";

table(
  "vt",
  "plain",
  `
# A decimal number stays a text: a number of the program would lose its last digits.
$value  vector>CT_Vector array>CT_Array blob,oblob>=string empty>CT_Empty null>CT_Null i1,i2,i4,i8,int>=number
        ui1,ui2,ui4,ui8,uint,r4,r8>=number decimal,lpstr,lpwstr,bstr,date,filetime>=string bool>=boolean
        cy,error,stream,ostream,storage,ostorage>=string vstream>CT_Vstream clsid>=string
$root   variant>CT_Variant $value

CT_Variant  0 variant>CT_Variant $value
CT_Vector   0* variant>CT_Variant i1,i2,i4,i8,ui1,ui2,ui4,ui8,r4,r8>=number lpstr,lpwstr,bstr,date,filetime>=string
            bool>=boolean cy,error,clsid>=string ; @ baseType! size!>number
CT_Array    0* variant>CT_Variant i1,i2,i4,int,ui1,ui2,ui4,uint,r4,r8>=number decimal,bstr,date>=string bool>=boolean
            error,cy>=string ; @ lBounds!,uBounds!>number baseType!
CT_Vstream  @ version ; = string
CT_Empty
CT_Null
`,
);
