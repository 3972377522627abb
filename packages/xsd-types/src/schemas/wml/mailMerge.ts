/*
 * Describes mail merge settings, the data source behind them and the list of recipients. The name
 * recipientData is a CT_Rel in CT_Odso but a CT_RecipientData in CT_Recipients, so the parent has
 * to be known to read it.
 */
import { table } from "../../types/table.ts";

// "*" on one name in a "0.." list repeats that position only: in CT_Odso fieldMapData can recur at
// 6 and recipientData at 7, while the others come at most once. "!" makes a child required, so
// CT_RecipientData needs column and uniqueTag but not active.
table(
  "w",
  "qualified",
  `
CT_MailMerge            0.. mainDocumentType!>CT_MailMergeDocType linkToQuery>CT_OnOff dataType!>CT_MailMergeDataType
                        connectString,query>CT_String dataSource,headerSource>CT_Rel doNotSuppressBlankLines>CT_OnOff
                        destination>CT_MailMergeDest addressFieldName,mailSubject>CT_String
                        mailAsAttachment,viewMergedData>CT_OnOff activeRecord,checkErrors>CT_DecimalNumber odso>CT_Odso
CT_MailMergeDocType     @ val!
CT_MailMergeDataType    @ val!
CT_MailMergeDest        @ val!

# The data source and how its columns are used.
CT_Odso                 0.. udl,table>CT_String src>CT_Rel colDelim>CT_DecimalNumber type>CT_MailMergeSourceType
                        fHdr>CT_OnOff fieldMapData*>CT_OdsoFieldMapData recipientData*>CT_Rel
CT_MailMergeSourceType  @ val!
CT_OdsoFieldMapData     0.. type>CT_MailMergeOdsoFMDFieldType name,mappedName>CT_String column>CT_DecimalNumber
                        lid>CT_Lang dynamicAddress>CT_OnOff
CT_MailMergeOdsoFMDFieldType
                        @ val!

CT_Recipients           0* recipientData!>CT_RecipientData
CT_RecipientData        0.. active>CT_OnOff column!>CT_DecimalNumber uniqueTag!>CT_Base64Binary
`,
);
